import { toCalendarDate, toCalendarDateTime, type CalendarDateTime } from '@internationalized/date';
import { parseFieldDatetime } from '../../datetime/datetime-field';

const MINUTE = 60_000;

/** The units from the largest. Each counts how many whole ones are between two times. */
const UNITS: {
  words: string;
  isTime?: true;
  count: (from: CalendarDateTime, to: CalendarDateTime) => number;
}[] = [
  { words: '年', count: (from, to) => Math.floor(monthsBetween(from, to) / 12) },
  { words: '個月', count: monthsBetween },
  { words: '天', count: (from, to) => Math.floor(minutesBetween(from, to) / (24 * 60)) },
  { words: '小時', isTime: true, count: (from, to) => Math.floor(minutesBetween(from, to) / 60) },
  { words: '分鐘', isTime: true, count: minutesBetween },
];

/** A length of time in its largest unit, such as "3 天". Null if one of the ends is not a time. */
export function lengthText(
  span: { from: string | null; to: string | null },
  keepsTime: boolean,
): string | null {
  const [from, to] = [span.from, span.to].map((end) => {
    const moment = parseFieldDatetime(end);
    return moment && !keepsTime ? toCalendarDateTime(toCalendarDate(moment)) : moment;
  });
  if (!from || !to) return null;
  const units = UNITS.filter(({ isTime }) => keepsTime || !isTime);
  const unit = units.find(({ count }) => count(from, to) >= 1);
  return unit ? `${unit.count(from, to)} ${unit.words}` : `0 ${units.at(-1)!.words}`;
}

function minutesBetween(from: CalendarDateTime, to: CalendarDateTime): number {
  return Math.floor((to.toDate('UTC').getTime() - from.toDate('UTC').getTime()) / MINUTE);
}

function monthsBetween(from: CalendarDateTime, to: CalendarDateTime): number {
  const months = (to.year - from.year) * 12 + to.month - from.month;
  return from.add({ months }).compare(to) > 0 ? months - 1 : months;
}
