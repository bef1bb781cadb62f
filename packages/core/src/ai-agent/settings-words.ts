/** Marks a row that the person may not change. */
export const READONLY_LABEL = '唯讀';
