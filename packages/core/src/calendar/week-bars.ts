import type { CalendarDate } from '@internationalized/date';
import type { CalendarEvent } from './calendar-event';
import { eventsAmong } from './event-days';
import { dayNumberOf } from './zone-days';

/** The part of an event that lies in one week of the month. */
export interface WeekBar {
  event: CalendarEvent;
  /** The weekday column, from 0 to 6. */
  startColumn: number;
  /** In days. */
  span: number;
  continuesBefore: boolean;
  continuesAfter: boolean;
  /** The row within the week, counted from the top. */
  lane: number;
}

export type BarOrder = (a: Omit<WeekBar, 'lane'>, b: Omit<WeekBar, 'lane'>) => number;

/**
 * By the first day, then the longer bar first. Others keep the order in which they were passed, which is by their
 * start.
 */
const monthGridBarOrder: BarOrder = (a, b) => a.startColumn - b.startColumn || b.span - a.span;

/** Puts each bar into the first lane that is free on all its days. */
export function weekBarsOf(
  week: readonly CalendarDate[],
  events: readonly CalendarEvent[],
  zone: string,
  order: BarOrder = monthGridBarOrder,
): WeekBar[] {
  const [firstDate, lastDate] = [week.at(0), week.at(-1)];
  if (!firstDate || !lastDate) return [];
  const [firstDay, lastDay] = [dayNumberOf(firstDate.toString()), dayNumberOf(lastDate.toString())];

  const bars = eventsAmong(events, firstDay, lastDay, zone).map(({ event, days }) => {
    const startColumn = Math.max(days.first, firstDay) - firstDay;
    return {
      event,
      startColumn,
      span: Math.min(days.last, lastDay) - firstDay - startColumn + 1,
      continuesBefore: days.first < firstDay,
      continuesAfter: days.last > lastDay,
    };
  });

  const lanes: boolean[][] = [];
  return bars.toSorted(order).map((bar) => {
    const columns = Array.from({ length: bar.span }, (_, day) => bar.startColumn + day);
    const free = lanes.findIndex((taken) => columns.every((column) => !taken[column]));
    const lane = free === -1 ? lanes.push([]) - 1 : free;
    for (const column of columns) lanes[lane]![column] = true;
    return { ...bar, lane };
  });
}
