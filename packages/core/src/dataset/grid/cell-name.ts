/** One text for one cell of the grid. A row's id never holds a space. */
export const cellName = (rowId: string, columnId: string): string => `${rowId} ${columnId}`;
