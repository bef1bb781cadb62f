/** A text that identifies a cell of the grid. Row ids contain no spaces. */
export const cellName = (rowId: string, columnId: string): string => `${rowId} ${columnId}`;
