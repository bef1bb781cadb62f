/*
 * Ties the selection of views on a page to its filters, its address and its lists.
 * `createPickedViews` makes one selection store, and the functions it returns read that store when
 * they are called, so a filter follows the current selection. Rereading refreshes the lists first
 * and then removes from the selection what they no longer contain.
 */
import {
  drawnViewFiltersOf,
  viewFiltersWire,
  type DrawnViewFilter,
} from '@velmora/core/custom-table/row-filter/drawn-view-filters';
import type { ViewFiltersWire } from '@velmora/core/custom-table/row-filter/row-filter-wire';
import type { AddressPick } from '@velmora/core/table-view/address-ports';
import type { TableView } from '@velmora/core/table-view/table-view';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import type { PageLists } from '../page-lists';
import { readQuietly } from '../read-quietly';
import type { RowsPage, RowsPageParts } from '../rows-page';
import { createViewPickStore, type ViewPickParts, type ViewPickStore } from './view-pick-store';

export interface PickedViews<View, Scope> {
  pick: ViewPickStore<View, Scope>;
  addressPick: AddressPick;
  /** The shown views whose filters are known. */
  drawnFilters(): DrawnViewFilter[];
  /** The filter for a request. */
  filterWire(): ViewFiltersWire | null;
  /** Reads the tables and views, and deselects views that were deleted. Resolves to whether both lists were read. */
  rereadLists(): Promise<boolean>;
}

export function createPickedViews<Kind extends TableViewKind, Scope>(
  { views, tables, lists, rowFilter }: RowsPage<Kind>,
  { currentUser }: RowsPageParts,
  parts: Omit<ViewPickParts<TableView<Kind>, Scope>, 'views' | 'isListed'>,
): PickedViews<TableView<Kind>, Scope> {
  // `lists.lists` also answers true while the list of views is not read or comes from the device,
  // so a selection is not lost merely because the list is unknown.
  const pick = createViewPickStore<TableView<Kind>, Scope>({ views, isListed: lists.lists, ...parts });
  const drawnFilters = () => drawnViewFiltersOf(pick.getState().shownViews(), tables(), currentUser);
  return {
    pick,
    addressPick: viewPickAddressOf(pick, lists),
    drawnFilters,
    filterWire: () =>
      viewFiltersWire(
        rowFilter.getState().kept,
        drawnFilters().map(({ basis }) => basis),
      ),
    async rereadLists() {
      const isRead = await readQuietly(lists.reload);
      // Runs after a failed read too: `reload` waits for both reads, so the views may be up to
      // date although the tables failed.
      pick.getState().dropViewsNoLongerListed();
      return isRead;
    },
  };
}

/** Connects the selected views of the 看板 or the 行事曆 with the address of the page. */
const viewPickAddressOf = <View, Scope>(
  pick: ViewPickStore<View, Scope>,
  { lists, ensureLoaded }: PageLists,
): AddressPick => ({
  pickedIds: () => pick.getState().activeViewIds,
  choose: (id) => pick.getState().setViewFilter(id),
  tick: (ids) => pick.getState().tickViews(ids),
  lists,
  ensureLoaded,
  subscribe: (listener) =>
    pick.subscribe(({ activeViewIds }, before) => {
      // Arrays are compared by identity. Choosing the same view twice makes two arrays, so the
      // listener is called both times.
      if (activeViewIds !== before.activeViewIds) listener(activeViewIds);
    }),
});
