import type { CustomTable } from '../../custom-table/table/custom-table';
import { holdsSameData } from '../../value/holds-same-data';

export interface ViewSaveFacts {
  /**
   * The save changed which fields and options people may see or edit in the view, so the loaded cards may be out of
   * date.
   */
  rowsChanged: boolean;
  /** The card titles are now made from other fields. The board reads the cards again by itself. */
  retitled: boolean;
  /** A picked view no longer exists. This changes the pick, and the board reads the cards again by itself. */
  pickDropped: boolean;
  /** A view that was listed before the save no longer exists. */
  viewGone: boolean;
  nonePicked: boolean;
  tableChangesTheCards: boolean;
}

/** Whether the caller must read the cards again after a view was saved. False if the board does so by itself. */
export const cardsReadAfterViewSave = (facts: ViewSaveFacts): boolean =>
  !facts.pickDropped &&
  !facts.retitled &&
  (facts.rowsChanged || facts.tableChangesTheCards || (facts.nonePicked && facts.viewGone));

/** While no view is picked the board shows all of them, so it also showed the deleted one. */
export const cardsReadAfterViewDelete = (facts: Pick<ViewSaveFacts, 'pickDropped' | 'nonePicked'>): boolean =>
  facts.nonePicked && !facts.pickDropped;

/** Names and order of the fields are ignored, because no card shows them. */
export const savedTableChangesTheCards = (openedTable: CustomTable, saved: CustomTable): boolean =>
  !holdsSameData(drawnOf(openedTable), drawnOf(saved));

const drawnOf = ({ fields, title_hidden, content_hidden }: CustomTable) => ({
  title_hidden,
  content_hidden,
  fields: fields
    .map(({ name: _name, sort_order: _place, ...settings }) => settings)
    .toSorted((one, other) => one.id - other.id),
});
