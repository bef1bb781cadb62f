import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { StoreApi } from 'zustand/vanilla';
import type { FirstReadOptions, ReadOutcome, RowBatchesState } from '../../custom-data/rows-list/row-batches';

/** The cards of the board, either as one list or in the columns of a Group Field. */
export interface CardsSource {
  list: Pick<StoreApi<RowBatchesState>, 'getState' | 'subscribe'>;
  read(options?: Pick<FirstReadOptions, 'quiet' | 'held'>): Promise<ReadOutcome>;
  readNext(): Promise<void>;
  retry(): Promise<void>;

  /** Removes the card from the screen at once, and restores it if the site refuses. Never rejects. */
  removeCard(row: CustomDataRow, step: (rowId: string) => Promise<void>): Promise<void>;
  togglePin(row: CustomDataRow): Promise<void>;
  /** Reads a single card. If that fails, nothing changes. */
  readCardAgain(rowId: string): Promise<void>;
  /** Adds a row that was created on this page. */
  addCreated(row: CustomDataRow): void;
  /** Updates a card with the response to a save. Does nothing if it is not in the list. */
  applySave(saved: CustomDataRow): void;
  forget(): void;
}
