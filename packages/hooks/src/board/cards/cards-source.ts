import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { StoreApi } from 'zustand/vanilla';
import type { FirstReadOptions, ReadOutcome, RowBatchesState } from '../../custom-data/rows-list/row-batches';

/** One way in which the board holds its cards: as a single list, or in the columns of a Group Field. */
export interface CardsSource {
  list: Pick<StoreApi<RowBatchesState>, 'getState' | 'subscribe'>;
  read(options?: Pick<FirstReadOptions, 'quiet' | 'held'>): Promise<ReadOutcome>;
  readNext(): Promise<void>;
  retry(): Promise<void>;

  /** Takes the card off the screen at once, and puts it back when the site refuses the step. Never rejects. */
  takeOff(row: CustomDataRow, step: (rowId: string) => Promise<void>): Promise<void>;
  togglePin(row: CustomDataRow): Promise<void>;
  /** Reads a single card. A failed read changes nothing. */
  readCardAgain(rowId: string): Promise<void>;
  /** A row that was made on this page. */
  addBorn(row: CustomDataRow): void;
  /** The answer of a save. Does nothing for a card that is not in hand. */
  takeSave(saved: CustomDataRow): void;
  forget(): void;
}
