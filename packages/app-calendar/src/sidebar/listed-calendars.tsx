/*
 * Lists the calendar views in groups and connects clicks, boxes and dragging to the pick store and
 * the order hook. Before that, it settles which state to show: a failure, a skeleton while there
 * is no list, a message if the device has kept no views, or the groups.
 */
import { AllViewsRow } from '@velmora/app-shared/table-view/all-views-row';
import { ListsFailed, useListsFailed } from '@velmora/app-shared/table-view/lists-failed';
import { TablePlaceGroups } from '@velmora/app-shared/table-view/table-place-groups';
import { SidebarSkeleton } from '@velmora/app-shared/table-view/sidebar-skeleton';
import { useViewOrderDrag } from '@velmora/app-shared/table-view/use-view-order-drag';
import { CALENDAR_WORDS } from '@velmora/core/calendar/calendar-words';
import { OFFLINE_VIEW_WORDS, VIEW_WORDS } from '@velmora/core/table-view/view-words';
import { useActiveViewIds } from '@velmora/hooks/table-view/picks/view-pick-store';
import { useViewList } from '@velmora/hooks/table-view/view-list';
import { useCalendar } from '../calendar-context';

interface ListedCalendarsProps {
  /** The address still decides which views are picked. */
  settling: boolean;
  /**
   * Matters for an empty list alone: offline it gives a message, online the groups are drawn with
   * the row for all calendars.
   */
  offline: boolean;
}

/** 所有行事曆, and under it the views by their place. One is picked alone by its name, and several by their boxes. */
export function ListedCalendars({ settling, offline }: ListedCalendarsProps) {
  const { stores, startAnew } = useCalendar();
  const { lists, pick } = stores;
  const failed = useListsFailed(lists);
  const { data: list } = useViewList('calendar');
  // No ids means that all calendars are shown. While `settling` is true, an empty list may not be
  // final, so the row for all calendars is not marked yet.
  const pickedIds = useActiveViewIds(pick);
  const reorder = useViewOrderDrag('calendar');
  const { setViewFilter, toggleViewFilter } = pick.getState();

  // Checked before the missing list. In the other order, a failure without a list would leave the
  // skeleton standing.
  if (failed) return <ListsFailed line={CALENDAR_WORDS.feedFailed} startAnew={startAnew} />;
  if (!list) return <SidebarSkeleton />;
  if (offline && list.data.length === 0) {
    return (
      <p data-test="kept-views-empty" className="px-2 py-1 text-muted">
        {OFFLINE_VIEW_WORDS.noneKept(VIEW_WORDS.calendar)}
      </p>
    );
  }
  return (
    <TablePlaceGroups
      all={
        <AllViewsRow
          active={pickedIds.length === 0 && !settling}
          data-test="all-calendars"
          onClick={() => setViewFilter(null)}
        >
          {CALENDAR_WORDS.allCalendars}
        </AllViewsRow>
      }
      tables={list.data}
      projects={list.projects}
      storagePrefix="calendar"
      activeIds={pickedIds}
      canPickMany
      onSelect={setViewFilter}
      onToggle={toggleViewFilter}
      onReorder={reorder}
    />
  );
}
