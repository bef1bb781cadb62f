import type { CalendarStores } from '@velmora/hooks/calendar/calendar-stores';
import { createContext, useContext } from 'react';

export interface Calendar {
  /** All that this visit of the 行事曆 holds. */
  stores: CalendarStores;
  /** Begins the visit again, for one that could not read its lists. */
  startAnew(): void;
}

export const CalendarContext = createContext<Calendar | null>(null);

export function useCalendar(): Calendar {
  const calendar = useContext(CalendarContext);
  if (!calendar) throw new Error('useCalendar() needs a CalendarContext above it.');
  return calendar;
}
