import { useViewSettingBox, type ViewSettingBox } from '@velmora/app-shared/table-view/use-view-setting-box';
import { readCalendarAddress } from '@velmora/core/calendar/calendar-address';
import type { CalendarView } from '@velmora/core/table-view/table-view';
import { viewSettingTab } from '@velmora/core/table-view/view-setting-path';
import type { CalendarStores } from '@velmora/hooks/calendar/calendar-stores';
import { useTableListLoaded } from '@velmora/hooks/custom-table/use-table-list';
import { useViewList } from '@velmora/hooks/table-view/view-list';
import { useLayoutEffect } from 'react';
import { useLocation } from 'react-router';

/** The settings of a view, which are open while the address names them. */
export function useCalendarViewBox(
  { tableList, openBoxes }: Pick<CalendarStores, 'tableList' | 'openBoxes'>,
  homePath: () => string,
): ViewSettingBox<CalendarView> {
  const { pathname, search } = useLocation();
  const path = readCalendarAddress(pathname);
  const { data: list } = useViewList('calendar');
  const hasTables = useTableListLoaded(tableList);
  const box = useViewSettingBox<CalendarView>({
    page: 'calendar',
    addressed: path.kind === 'setting' ? { viewId: path.viewId, tab: viewSettingTab(search) } : null,
    views: list?.data ?? [],
    ready: list !== undefined && hasTables,
    homePath,
  });

  const isOpen = box.viewBeingEdited !== null;
  useLayoutEffect(() => openBoxes.setState({ viewBox: isOpen }), [openBoxes, isOpen]);
  return box;
}
