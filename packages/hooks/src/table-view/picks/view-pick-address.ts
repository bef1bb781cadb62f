import type { AddressPick } from '@velmora/core/table-view/address-ports';
import type { PageLists } from '../page-lists';
import type { ViewPickStore } from './view-pick-store';

/** Connects the selected views of the 看板 or the 行事曆 with the address of the page. */
export const viewPickAddressOf = <View, Scope>(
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
      if (activeViewIds !== before.activeViewIds) listener(activeViewIds);
    }),
});
