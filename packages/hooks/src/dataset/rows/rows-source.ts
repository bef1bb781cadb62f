import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { StoreApi } from 'zustand/vanilla';
import type { FirstReadOptions, ReadOutcome, RowBatchesState } from '../../custom-data/rows-list/row-batches';

/** One way in which the grid holds its rows: as a single list, or in Row Groups. */
export interface RowsSource {
  list: Pick<StoreApi<RowBatchesState>, 'getState' | 'subscribe'>;
  read(options?: Pick<FirstReadOptions, 'quiet' | 'held'>): Promise<ReadOutcome>;
  readNext(): Promise<void>;
  retry(): Promise<void>;
  /** Does nothing for a row that is not in hand. */
  replace(fresh: CustomDataRow): void;
  born(fresh: CustomDataRow): void;
  /** Sends a step and takes the row off once the site has taken it. Rejects when the site refuses. */
  takeOff(rowId: string, send: () => Promise<unknown>): Promise<void>;
  forget(): void;
  /** Until the next read answers, nobody can tell how many rows there are. */
  forgetCount(): void;
}
