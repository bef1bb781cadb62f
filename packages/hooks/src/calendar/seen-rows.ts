import type { RowState } from '@velmora/core/custom-table/row-filter/row-state';

export interface SeenRow {
  rowId: string;
  title: string | null;
  /** Whether the person may delete the row for good. Unknown for rows without a date. */
  deletesForever?: boolean;
}

/**
 * What was read of each row on the screen. Its Row State may differ from the selected one, if the rows have not been
 * read again yet.
 */
export interface SeenRows {
  note(rowState: RowState, rows: readonly SeenRow[]): void;
  stateOf(rowId: string): RowState | null;
  titleOf(rowId: string): string | null;
  deletesForever(rowId: string): boolean;
}

export function createSeenRows(): SeenRows {
  const seen = new Map<string, SeenRow & { rowState: RowState }>();
  return {
    note(rowState, rows) {
      for (const row of rows) seen.set(row.rowId, { ...seen.get(row.rowId), ...row, rowState });
    },
    stateOf: (rowId) => seen.get(rowId)?.rowState ?? null,
    titleOf: (rowId) => seen.get(rowId)?.title ?? null,
    deletesForever: (rowId) => seen.get(rowId)?.deletesForever ?? false,
  };
}
