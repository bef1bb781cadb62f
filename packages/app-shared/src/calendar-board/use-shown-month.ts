import { startOfMonth, type CalendarDate } from '@internationalized/date';
import { isInMonth } from '@velmora/core/datetime/calendar-grid';
import { useToday } from '@velmora/hooks/shared/use-today';
import { useMemo, useState } from 'react';

/** The month that the board shows. It does not change when `today` does, at midnight. */
export function useShownMonth(zone: string) {
  const today = useToday(zone);
  const [month, setMonth] = useState(() => startOfMonth(today));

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
