import type { BodiesMark, RowBodyCopy } from '@velmora/core/custom-data/row-body-copy';

/** The row bodies that are stored on this device, each for the person for whom it was read. */
export interface RowBodyCache {
  read(personId: string, rowId: string): Promise<RowBodyCopy | null>;
  /** Replaces any earlier copy. */
  write(personId: string, rowId: string, copy: RowBodyCopy): Promise<void>;
  /** Adds one update to the copy. Does nothing if this person has no copy of the row. */
  append(personId: string, rowId: string, payload: string): Promise<void>;
  forget(personId: string, rowId: string): Promise<void>;
  /** Returns when any body in the table last changed. This is only known while the sync is up to date. */
  mark(personId: string, tableId: string): Promise<BodiesMark>;
  /**
   * Calls the listener when the mark may have changed, so the listener must compare it. Returns the function that
   * unsubscribes it.
   */
  watchMark(personId: string, tableId: string, listener: (mark: BodiesMark) => void): () => void;
}
