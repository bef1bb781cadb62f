import { fromDate, getDayOfWeek, toCalendarDate, type CalendarDate } from '@internationalized/date';
import { CUSTOM_TABLE_OPTION_COLORS } from '../custom-table/option-colors/option-colors';
import { readInstant } from '../datetime/datetime-field';
import {
  CALENDAR_LOCALE,
  WEEKDAY_LABELS,
  weekdayLabelsFrom,
  type WeekStart,
} from '../datetime/calendar-grid';
import type { CalendarEvent } from './calendar-event';
import { dayKeyIn, isDayAlone } from './zone-days';

export const formatMonthTitle = ({ year, month }: CalendarDate): string => `${year} 年 ${month} 月`;

export function formatDayLabel(moment: Date, zone: string): string {
  const date = toCalendarDate(fromDate(moment, zone));
  const weekday = WEEKDAY_LABELS[getDayOfWeek(date, CALENDAR_LOCALE, 'sun')];
  return `${formatMonthTitle(date)} ${date.day} 日 星期${weekday}`;
}

export const boardWeekdaysOf = (weekStart: WeekStart): { short: string; full: string }[] =>
  weekdayLabelsFrom(weekStart).map((label) => ({ short: `週${label}`, full: `星期${label}` }));

/** When the event starts, such as "09:30". Empty for an event of whole days. */
export function barClockOf({ start, end }: Pick<CalendarEvent, 'start' | 'end'>, zone: string): string {
  const instant = readInstant(start);
  if (!instant || (isDayAlone(instant, zone) && endsWithDay(end === null ? null : readInstant(end), zone)))
    return '';
  return clockOf(instant, zone);
}

const MINUTE_MS = 60_000;

/** An event of whole days has no end, or ends at the start of its last day or a minute before the next one. */
const endsWithDay = (end: Date | null, zone: string): boolean =>
  !end || isDayAlone(end, zone) || isDayAlone(new Date(end.getTime() + MINUTE_MS), zone);

/** The time that the list of one day shows before an event. */
export function scheduleClockOf(
  event: Pick<CalendarEvent, 'start' | 'end'>,
  dayKey: string,
  zone: string,
): string {
  const clock = barClockOf(event, zone);
  if (!clock) return '全天';
  return dayKeyIn(new Date(event.start), zone) === dayKey ? clock : '接續';
}

function clockOf(instant: Date, zone: string): string {
  const { hour, minute } = fromDate(instant, zone);
  return [hour, minute].map((part) => String(part).padStart(2, '0')).join(':');
}

/** The colour of an event. Grey if it has none, or one that this build does not know. */
export function eventChipColor(color: string | null): string {
  const known = CUSTOM_TABLE_OPTION_COLORS.find(({ name }) => name === color);
  return known ? `var(--color-petal-${known.name})` : 'var(--color-edge)';
}
