import { fromDate, startOfMonth, toCalendarDate, type CalendarDate } from '@internationalized/date';
import { startOfDayIn } from '@velmora/core/calendar/zone-days';
import { isInMonth } from '@velmora/core/datetime/calendar-grid';
import { systemTimers } from '@velmora/core/time/timers';
import { useEffect, useMemo, useState } from 'react';

const todayIn = (zone: string) => toCalendarDate(fromDate(new Date(systemTimers.now()), zone));

/** The month on the board. At midnight `today` changes, and the shown month stays. */
export function useShownMonth(zone: string) {
  const [today, setToday] = useState(() => todayIn(zone));
  const [month, setMonth] = useState(() => startOfMonth(today));

  useEffect(() => {
    const tomorrow = startOfDayIn(today.add({ days: 1 }), zone);
    const wait = Math.max(0, tomorrow.getTime() - systemTimers.now());
    return systemTimers.after(wait, () => setToday(todayIn(zone)));
  }, [today, zone]);

  return useMemo(() => {
    const step = (months: number) => () => setMonth((shown: CalendarDate) => shown.add({ months }));
    return {
      month,
      today,
      todayIsShown: isInMonth(today, month),
      showPrevious: step(-1),
      showNext: step(1),
      showToday: () => setMonth(startOfMonth(today)),
    };
  }, [month, today]);
}
