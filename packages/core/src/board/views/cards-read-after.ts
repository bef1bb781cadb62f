import type { CustomTable } from '../../custom-table/table/custom-table';
import { holdsSameData } from '../../holds-same-data';

export interface ViewSaveFacts {
  /** The save changed who may see which cards or choices, so every card was answered for other readers. */
  rowsChanged: boolean;
  /** The titles of the cards are made of something else. The board reads the cards by itself then. */
  retitled: boolean;
  /** A picked view is gone. The new pick reads the cards. */
  pickDropped: boolean;
  /** A view that was listed before the save is gone. */
  viewGone: boolean;
  nonePicked: boolean;
  tableChangesTheCards: boolean;
}

/** Whether the cards are to be read after a view was saved, which the pick or the new titles may do already. */
export const cardsReadAfterViewSave = (facts: ViewSaveFacts): boolean =>
  !facts.pickDropped &&
  !facts.retitled &&
  (facts.rowsChanged || facts.tableChangesTheCards || (facts.nonePicked && facts.viewGone));

/** A pick of other views had none of the deleted view's cards. */
export const cardsReadAfterViewDelete = (facts: Pick<ViewSaveFacts, 'pickDropped' | 'nonePicked'>): boolean =>
  facts.nonePicked && !facts.pickDropped;

/** Names and places of fields are drawn on no card. */
export const savedTableChangesTheCards = (openedOn: CustomTable, saved: CustomTable): boolean =>
  !holdsSameData(drawnOf(openedOn), drawnOf(saved));

const drawnOf = ({ fields, title_hidden, content_hidden }: CustomTable) => ({
  title_hidden,
  content_hidden,
  fields: fields
    .map(({ name: _name, sort_order: _place, ...settings }) => settings)
    .toSorted((one, other) => one.id - other.id),
});
