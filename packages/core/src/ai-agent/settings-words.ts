/** The mark of a row that the reader may not change. */
export const READONLY_LABEL = '唯讀';
