import {
  startCalendar,
  useCalendarBackOnline,
  useCalendarLiveReread,
  useCalendarTableChannels,
  useUndatedFollow,
} from '@velmora/hooks/calendar/calendar-live';
import type { CalendarStores } from '@velmora/hooks/calendar/calendar-stores';
import type { ShownCalendarViews } from '@velmora/hooks/calendar/use-calendar-views';
import { useKeptViewsOnScreen } from '@velmora/hooks/table-view/use-kept-views-on-screen';
import { useKeptViews } from '@velmora/shell/services/use-kept-views';
import { useTableChangeMarkSource } from '@velmora/shell/services/use-table-change-mark-source';
import { useWorkspaceSocket } from '@velmora/shell/services/use-workspace-socket';
import { useEffect } from 'react';

interface Visit {
  shown: ShownCalendarViews;
  /** True until it is known which views the address picks. */
  settling: boolean;
  online: boolean;
}

/** Reads the tables and views, and then follows the changes of others while the frame is mounted. */
export function useCalendarVisit(stores: CalendarStores, { shown, settling, online }: Visit): void {
  useEffect(() => startCalendar(stores), [stores]);
  useUndatedFollow(stores, settling);

  const rereadEnded = useKeptViewsOnScreen(useKeptViews(), 'calendar', settling ? [] : shown.shownIds);
  const marks = useTableChangeMarkSource();
  const live = useCalendarLiveReread(stores, marks, shown.shownTableIds, rereadEnded);
  useCalendarTableChannels(stores, useWorkspaceSocket(), shown.listedTableIds, live);
  useCalendarBackOnline(online, live);
}
