import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { RowsSource } from '../../custom-data/rows-list/page-rows';

export interface GridRowsSource extends RowsSource {
  /** Does nothing if the row is not in the list. */
  replace(fresh: CustomDataRow): void;
  created(fresh: CustomDataRow): void;
  /** Sends an action and removes the row when it has succeeded. Rejects if the site refuses. */
  takeOff(rowId: string, send: () => Promise<unknown>): Promise<void>;
  /** The number of rows is unknown until the next read. */
  forgetCount(): void;
}
