import { startOfMonth, type CalendarDate } from '@internationalized/date';
import { isInMonth } from '@velmora/core/datetime/calendar-grid';
import { useToday } from '@velmora/hooks/shared/use-today';
import { useState } from 'react';

export interface ShownMonth {
  month: CalendarDate;
  /** Whether the week of today must be in view, and not only the first one. */
  opensWithToday: boolean;
}

/** The month that the board shows. It does not change when `today` does, at midnight. */
export function useShownMonth(zone: string) {
  const today = useToday(zone);
  const [shown, setShown] = useState<ShownMonth>(() => ({
    month: startOfMonth(today),
    opensWithToday: true,
  }));

  const step = (months: number) => () =>
    setShown(({ month }) => ({ month: month.add({ months }), opensWithToday: false }));
  return {
    shown,
    today,
    todayIsShown: isInMonth(today, shown.month),
    showPrevious: step(-1),
    showNext: step(1),
    showToday: () => setShown({ month: startOfMonth(today), opensWithToday: true }),
  };
}
