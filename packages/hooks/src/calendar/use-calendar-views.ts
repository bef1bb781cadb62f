import { inSidebarOrder, pickedViewsOf, shownViewsOf } from '@velmora/core/table-view/picked-views';
import type { CalendarView } from '@velmora/core/table-view/table-view';
import { useMemo } from 'react';
import { useStore } from 'zustand';
import { useViewRowFilters, type ViewRowFilters } from '../custom-table/row-filter/use-view-row-filters';
import { useTableListTables } from '../custom-table/use-table-list';
import { useViewList } from '../table-view/view-list';
import type { CalendarStores } from './calendar-stores';

export interface ShownCalendarViews {
  /** Null until the list of views was read. */
  views: readonly CalendarView[] | null;
  /** The selected views in the order of selection. Empty if 所有行事曆 is selected. */
  pickedIds: readonly string[];
  shownIds: string[];
  /** The shown views in the order of the sidebar. */
  inSidebarOrder: CalendarView[];
  /** The tables of all listed views, and those of the shown ones. */
  listedTableIds: string[];
  shownTableIds: string[];
}

export function useShownCalendarViews({ pick }: Pick<CalendarStores, 'pick'>): ShownCalendarViews {
  const { data: list } = useViewList('calendar');
  const pickedIds = useStore(pick, ({ activeViewIds }) => activeViewIds);

  return useMemo(() => {
    const views = list?.data ?? [];
    const shown = shownViewsOf(pickedViewsOf(pickedIds, views), views);
    return {
      views: list?.data ?? null,
      pickedIds,
      shownIds: shown.map(({ id }) => id),
      inSidebarOrder: inSidebarOrder(shown, list?.projects ?? []),
      listedTableIds: tableIdsOf(views),
      shownTableIds: tableIdsOf(shown),
    };
  }, [list, pickedIds]);
}

const tableIdsOf = (views: readonly CalendarView[]) => [
  ...new Set(views.map(({ custom_table_id: tableId }) => tableId)),
];

/**
 * The state and actions of the 篩選 menu for the shown views. Changing a filter changes the read keys, so that the events
 * are read again.
 */
export function useCalendarRowFilter(stores: CalendarStores): ViewRowFilters {
  useViewList('calendar');
  useTableListTables(stores.tableList);
  useStore(stores.pick, ({ activeViewIds }) => activeViewIds);
  return useViewRowFilters(stores, stores.drawnFilters(), stores.checkReadKeys, stores.checkReadKeys);
}
