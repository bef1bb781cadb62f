import type { BoardDay } from '@velmora/core/calendar/board-weeks';
import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import { weekBarsOf, type WeekBar } from '@velmora/core/calendar/week-bars';

/**
 * In pixels: the height of the line with a day's number, and the distance from the top of one bar to the top of the
 * next.
 */
export const DAY_LINE_HEIGHT = 32;
export const LANE_HEIGHT = 23;
export const BAR_HEIGHT = 22;

const datesOf = (week: readonly BoardDay[]) => week.map(({ date }) => date);

export const boardBarsOf = (week: readonly BoardDay[], events: readonly CalendarEvent[], zone: string) =>
  weekBarsOf(datesOf(week), events, zone);

/**
 * The bars of a week while the end of one event is dragged. It keeps its lane and is shown above the others, which
 * don't move, because they would otherwise jump under the pointer.
 */
export function boardBarsWhileStretching(
  week: readonly BoardDay[],
  bars: WeekBar[],
  stretched: CalendarEvent,
  zone: string,
): WeekBar[] {
  const before = bars.find(({ event }) => event.id === stretched.id);
  const after = weekBarsOf(datesOf(week), [stretched], zone);
  if (!before && after.length === 0) return bars;
  return [
    ...bars.filter((bar) => bar !== before),
    ...after.map((bar) => ({ ...bar, lane: before?.lane ?? 0 })),
  ];
}

export const weekHeightOf = (bars: readonly WeekBar[]): number =>
  DAY_LINE_HEIGHT + LANE_HEIGHT * Math.max(0, ...bars.map(({ lane }) => lane + 1));
