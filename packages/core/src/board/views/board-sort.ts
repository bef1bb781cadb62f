import { groupFieldOffersOf, type GroupKind } from '../../custom-table/row-grouping/row-grouping';
import {
  ROW_TIME_WORDS,
  TITLE_SORT_KEY,
  viewSortOffersOf,
  type SortOffer,
} from '../../custom-table/row-order/sort-offers';
import { builtinNameOf } from '../../custom-table/table/builtin-names';
import type { CustomTable } from '../../custom-table/table/custom-table';
import type { BoardView } from '../../table-view/table-view';

/** The sort and group options for the picked views. */
export interface BoardSortChoice {
  /** The key under which the device stores the sort order. */
  key: string;
  offers: readonly SortOffer[];
  groupOffers: readonly SortOffer<GroupKind>[];
  /** The table of the picked view. Null unless exactly one view is picked. */
  table: CustomTable | null;
}

/** Views of different tables have no field in common. */
const SEVERAL_VIEWS: BoardSortChoice = {
  key: 'several',
  offers: [
    { key: TITLE_SORT_KEY, label: builtinNameOf('title', null), kind: 'text' },
    { key: 'created_at', label: ROW_TIME_WORDS.created_at, kind: 'time' },
    { key: 'updated_at', label: ROW_TIME_WORDS.updated_at, kind: 'time' },
  ],
  groupOffers: [],
  table: null,
};

export function boardSortChoiceOf(
  activeViewIds: readonly string[],
  listedViews: readonly BoardView[],
  tables: readonly CustomTable[],
): BoardSortChoice {
  const [viewId, another] = activeViewIds;
  if (viewId === undefined || another !== undefined) return SEVERAL_VIEWS;
  const view = listedViews.find(({ id }) => id === viewId);
  const table = tables.find(({ id }) => id === view?.custom_table_id);
  if (!view || !table) return { key: viewId, offers: [], groupOffers: [], table: null };
  return {
    key: viewId,
    offers: viewSortOffersOf(view, table),
    groupOffers: groupFieldOffersOf(table, view.field_words),
    table,
  };
}
