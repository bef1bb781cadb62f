/*
 * Lays out the days of a month view and works out which span of time its events are read for. The
 * rows come first, and the window is then taken from the dates in their first and last cells, so
 * it also covers days of the neighbouring months.
 */
import type { CalendarDate } from '@internationalized/date';
import { isInMonth, isTodayIn, monthWeeks, type WeekStart } from '../datetime/calendar-grid';
import { startOfDayIn } from './zone-days';

/** The month view always has this many rows, so that its height never changes. */
const BOARD_WEEKS = 6;

export interface BoardDay {
  key: string;
  date: CalendarDate;
  inMonth: boolean;
  isToday: boolean;
}

/** Two instants in ISO 8601. */
export interface ReadWindow {
  start: string;
  end: string;
}

export interface BoardMonth {
  /** Any day of the month. */
  month: CalendarDate;
  today: CalendarDate;
  weekStart?: WeekStart;
}

export function boardWeeksOf({ month, today, weekStart }: BoardMonth): BoardDay[][] {
  const [first] = monthWeeks(month, weekStart);
  return Array.from({ length: BOARD_WEEKS }, (_, week) =>
    first!.map((weekday) => {
      // Only the month's first week is used, so later rows may lie wholly in the next month.
      const date = weekday.add({ weeks: week });
      return {
        key: date.toString(),
        date,
        inMonth: isInMonth(date, month),
        isToday: isTodayIn(date, today),
      };
    }),
  );
}

export function monthReadWindow(weeks: readonly (readonly CalendarDate[])[], zone: string): ReadWindow {
  const [first, last] = [weeks.at(0)?.at(0), weeks.at(-1)?.at(-1)];
  if (!first || !last) throw new Error('A month has at least one week.');
  // The end is exclusive: if the last cell is 8 November, it is the start of 9 November.
  return {
    start: startOfDayIn(first, zone).toISOString(),
    end: startOfDayIn(last.add({ days: 1 }), zone).toISOString(),
  };
}
