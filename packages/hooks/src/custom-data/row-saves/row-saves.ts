import type { BoxRow, CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { RowTitle } from './row-title';

/** The saves of a box that is open on one row. */
export interface RowSaves {
  title: RowTitle;
  /** Shows a row that a save or a read brought, without taking away what the person typed meanwhile. */
  showFreshRow(incoming: CustomDataRow, shown?: BoxRow): void;
  /** Reads the row again, because somebody else changed it. */
  readAgain(): Promise<void>;
  /** Sends all that waits. Settles when it was sent or has failed. */
  flushEverything(): Promise<void>;
  /** Starts every send at once, for a page that is on its way out. */
  startEverything(): void;
  flushTitle(): Promise<void>;
}
