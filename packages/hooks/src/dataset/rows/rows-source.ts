import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { StoreApi } from 'zustand/vanilla';
import type { FirstReadOptions, ReadOutcome, RowBatchesState } from '../../custom-data/rows-list/row-batches';

/** The rows of the grid, either as one list or in Row Groups. */
export interface RowsSource {
  list: Pick<StoreApi<RowBatchesState>, 'getState' | 'subscribe'>;
  read(options?: Pick<FirstReadOptions, 'quiet' | 'held'>): Promise<ReadOutcome>;
  readNext(): Promise<void>;
  retry(): Promise<void>;
  /** Does nothing if the row is not in the list. */
  replace(fresh: CustomDataRow): void;
  created(fresh: CustomDataRow): void;
  /** Sends an action and removes the row when it has succeeded. Rejects if the site refuses. */
  takeOff(rowId: string, send: () => Promise<unknown>): Promise<void>;
  forget(): void;
  /** The number of rows is unknown until the next read. */
  forgetCount(): void;
}
