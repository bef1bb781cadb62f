import type { BodiesMark, RowBodyCopy } from '@velmora/core/custom-data/row-body-copy';

/** The row bodies that this device keeps, each for the person it was read for. */
export interface RowBodyCache {
  read(personId: string, rowId: string): Promise<RowBodyCopy | null>;
  /** Puts the copy in place of any earlier one. */
  write(personId: string, rowId: string, copy: RowBodyCopy): Promise<void>;
  /** Adds one update to the copy's extras; does nothing where this person holds no copy of the row. */
  append(personId: string, rowId: string, payload: string): Promise<void>;
  forget(personId: string, rowId: string): Promise<void>;
  /** The table's bodies mark, known only while the sync can be trusted to have brought the latest. */
  mark(personId: string, tableId: string): Promise<BodiesMark>;
  /**
   * Calls the listener when the mark may have changed. The listener compares for itself. The returned function stops
   * it.
   */
  watchMark(personId: string, tableId: string, listener: (mark: BodiesMark) => void): () => void;
}
