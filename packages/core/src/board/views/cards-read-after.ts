import type { CustomTable } from '../../custom-table/table/custom-table';
import { holdsSameData } from '../../value/holds-same-data';

export interface ViewSaveFacts {
  /** The save changed who may see which cards or choices, so the cards in hand may be wrong for this reader. */
  rowsChanged: boolean;
  /** The titles of the cards are now made of other fields. The board then reads the cards by itself. */
  retitled: boolean;
  /** A picked view is gone. That changes the pick, and the board then reads the cards by itself. */
  pickDropped: boolean;
  /** A view that was listed before the save is gone. */
  viewGone: boolean;
  nonePicked: boolean;
  tableChangesTheCards: boolean;
}

/** Whether to read the cards after a view was saved. False when the board does so by itself. */
export const cardsReadAfterViewSave = (facts: ViewSaveFacts): boolean =>
  !facts.pickDropped &&
  !facts.retitled &&
  (facts.rowsChanged || facts.tableChangesTheCards || (facts.nonePicked && facts.viewGone));

/** With no view picked the board shows them all, so it showed the deleted one. A pick of other views did not. */
export const cardsReadAfterViewDelete = (facts: Pick<ViewSaveFacts, 'pickDropped' | 'nonePicked'>): boolean =>
  facts.nonePicked && !facts.pickDropped;

/** The names and the order of the fields do not count, because no card shows them. */
export const savedTableChangesTheCards = (openedOn: CustomTable, saved: CustomTable): boolean =>
  !holdsSameData(drawnOf(openedOn), drawnOf(saved));

const drawnOf = ({ fields, title_hidden, content_hidden }: CustomTable) => ({
  title_hidden,
  content_hidden,
  fields: fields
    .map(({ name: _name, sort_order: _place, ...settings }) => settings)
    .toSorted((one, other) => one.id - other.id),
});
