import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { RowsSource } from '../../custom-data/rows-list/page-rows';

/** The cards of the board, either as one list or in the columns of a Group Field. */
export interface CardsSource extends RowsSource {
  /** Removes the card from the screen at once, and restores it if the site refuses. Never rejects. */
  removeCard(row: CustomDataRow, step: (rowId: string) => Promise<void>): Promise<void>;
  togglePin(row: CustomDataRow): Promise<void>;
  /** Adds a row that was created on this page. */
  addCreated(row: CustomDataRow): void;
  /** Updates a card with the response to a save. Does nothing if it is not in the list. */
  applySave(saved: CustomDataRow): void;
}
