/*
 * Shows the feed of the visit's stores as an editable board or as a list of days, depending on the
 * width. Both forms get the same feed, unsaved changes and click handler, so an event looks and
 * opens alike in either. Only the board can change events, and only online; only the list has a
 * message for an empty result.
 */
import type { ReactNode } from 'react';
import { CalendarBoard } from '@velmora/app-shared/calendar-board/calendar-board';
import { RowFilterEmpty } from '@velmora/app-shared/custom-table/row-filter/row-filter-empty';
import { calendarFrameState, type CalendarFrameState } from '@velmora/core/calendar/frame-state';
import type { RowState } from '@velmora/core/custom-table/row-filter/row-state';
import { useEventChanges, useRereads } from '@velmora/hooks/calendar/calendar-reads';
import { useCalendarFeedKey, useCalendarListKey } from '@velmora/hooks/calendar/calendar-stores';
import type { ViewRowFilters } from '@velmora/hooks/custom-table/row-filter/use-view-row-filters';
import { useToday } from '@velmora/hooks/shared/use-today';
import { useCalendar } from '../calendar-context';
import { ScheduleList } from '../schedule/schedule-list';

interface CalendarFrameMonthProps {
  /**
   * Comes from the `WIDE_CALENDAR` media query: true at 1024 pixels, false at 1023.
   */
  wide: boolean;
  offline: boolean;
  filter: ViewRowFilters;
  /** The picked Row State. */
  view: RowState;
  /** The controls beside the month's title, or above the list. */
  actions: ReactNode;
}

/** The events, as a month on a wide screen and as a list of days on a narrow one. */
export function CalendarFrameMonth({ wide, offline, filter, view, actions }: CalendarFrameMonthProps) {
  const { stores } = useCalendar();
  const { zone, weekStart, reads, newEvent, eventMoves, inUse } = stores;
  const feedKey = useCalendarFeedKey(stores);
  const listKey = useCalendarListKey(stores);
  const rereads = useRereads(reads);
  const withChanges = useEventChanges(reads, stores.unsaved);
  // Today's date in the calendar's zone, not the computer's. Only the key of the list below uses
  // it.
  const today = useToday(zone);
  // Offline, the stored events are shown without the filter in 篩選.
  const { rangePicking, empty } = calendarFrameState(offline ? 0 : filter.count, offline ? 'rows' : view);
  // The promise is dropped on purpose with `void`, since neither form waits for the row to open.
  const openRow = (rowId: string, title: string, viewId: string) =>
    void stores.openClicked(rowId, title, viewId);

  // Offline, `editing` is undefined, so the board gets no handlers for picking a range or moving
  // an event.
  if (wide) {
    return (
      <div {...inUse.props}>
        <CalendarBoard
          feed={reads.feed}
          withChanges={withChanges}
          zone={zone}
          weekStart={weekStart}
          refetchKey={feedKey}
          rereads={rereads}
          onEventClick={openRow}
          stickyHeader
          headerActions={actions}
          editing={
            offline
              ? undefined
              : {
                  rangePicking,
                  onRangeSelected: newEvent.getState().startOnRange,
                  // The result is not awaited here. `CalendarBoardAlerts` reads a failure from the
                  // same `eventMoves` store.
                  onEventChanged: (change) => void eventMoves.move(change),
                }
          }
        />
      </div>
    );
  }
  // The key joins today's date and `listKey`. When the day changes or `listKey` does, React
  // discards the list with its state and mounts a new one. A change of `feedKey` alone arrives as
  // a prop and keeps the list mounted. `isComplete` reads the store when it is called, so it
  // answers with the current value and not that of the last render.
  return (
    <div {...inUse.props}>
      <div data-test="schedule-list-bar" className="flex items-center justify-end gap-2">
        {actions}
      </div>
      <ScheduleList
        key={`${today.toString()} ${listKey}`}
        feed={reads.feed}
        isComplete={() => !reads.feedKept.getState().notKept}
        withChanges={withChanges}
        zone={zone}
        feedKey={feedKey}
        rereads={rereads}
        onPick={openRow}
        empty={
          empty && <ScheduleEmpty empty={empty} canClear={filter.canClear(view)} onClear={filter.clearAll} />
        }
      />
    </div>
  );
}

interface ScheduleEmptyProps {
  /**
   * Never null here, because the caller renders the message only if there is a reason. The kind
   * `filter` leads to the message that can clear the filter; other kinds show their own `line`,
   * and the two props below go unused.
   */
  empty: NonNullable<CalendarFrameState['empty']>;
  canClear: boolean;
  onClear: () => void;
}

/** Shown in place of the days if no event matches the filter or the picked Row State. */
const ScheduleEmpty = ({ empty, ...filter }: ScheduleEmptyProps) =>
  empty.kind === 'filter' ? (
    <RowFilterEmpty {...filter} />
  ) : (
    <p data-test="row-state-empty" className="px-4 py-16 text-center text-muted">
      {empty.line}
    </p>
  );
