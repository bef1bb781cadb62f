import { useLiveSources } from '@velmora/app-shared/table-view/use-live-sources';
import { startCalendar, useLiveCalendar, useUndatedReads } from '@velmora/hooks/calendar/calendar-live';
import type { CalendarStores } from '@velmora/hooks/calendar/calendar-stores';
import type { ShownCalendarViews } from '@velmora/hooks/calendar/use-calendar-views';
import { useKeptViewsOnScreen } from '@velmora/hooks/table-view/use-kept-views-on-screen';
import { useKeptViews } from '@velmora/shell/services/use-kept-views';
import { useEffect } from 'react';

/**
 * Reads the tables and views, and then follows the changes of others while the frame is mounted. `settling` is true until
 * it is known which views the address picks.
 */
export function useCalendarVisit(stores: CalendarStores, shown: ShownCalendarViews, settling: boolean): void {
  useEffect(() => startCalendar(stores), [stores]);
  useUndatedReads(stores, settling);

  const rereadEnded = useKeptViewsOnScreen(useKeptViews(), 'calendar', settling ? [] : shown.shownIds);
  useLiveCalendar(stores, useLiveSources(), shown, rereadEnded);
}
