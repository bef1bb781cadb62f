import type { RowState } from '@velmora/core/custom-table/row-filter/row-state';

export interface SeenRow {
  rowId: string;
  title: string | null;
  /** Whether the reader may delete it for good. The list of rows without a date does not say. */
  deletesForever?: boolean;
}

/**
 * What the calendar read of each row on its screens. The Row State that is picked may already be another than the one
 * that the rows on screen were read in.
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
