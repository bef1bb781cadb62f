import {
  fromAbsolute,
  getDayOfWeek,
  Time,
  toCalendarDate,
  toCalendarDateTime,
  toZoned,
} from '@internationalized/date';

/** The five fields of a cron expression, each as its numbers in rising order. */
export interface Cron {
  minutes: number[];
  hours: number[];
  days: number[];
  months: number[];
  /** Sunday is 0. */
  weekdays: number[];
  /**
   * Whether a day only has to match either `days` or `weekdays`. As usual in cron, this is so if both fields are
   * restricted.
   */
  takesEitherDay: boolean;
}

/** This is long enough to include a 29 February. */
const MOST_DAYS_AHEAD = 366 * 8;

/**
 * Reads numbers, `*`, ranges, lists and steps, also in the full-width letters of a Chinese input method. Returns null for
 * anything else.
 */
export function parseCron(expression: string): Cron | null {
  const fields = expression.normalize('NFKC').trim().split(/\s+/);
  if (fields.length !== 5) return null;
  const [minute, hour, day, month, weekday] = fields as [string, string, string, string, string];
  const numbers = {
    minutes: numbersOf(minute, 0, 59),
    hours: numbersOf(hour, 0, 23),
    days: numbersOf(day, 1, 31),
    months: numbersOf(month, 1, 12),
    weekdays: numbersOf(weekday, 0, 7).map((number) => number % 7),
  };
  if (Object.values(numbers).some(({ length }) => length === 0)) return null;
  return { ...numbers, takesEitherDay: !day.startsWith('*') && !weekday.startsWith('*') };
}

/** The first moment after `afterMs` at which the zone's clocks match. Null for a day that never comes. */
export function nextCronMs(cron: Cron, afterMs: number, timeZone: string): number | null {
  const today = toCalendarDate(fromAbsolute(afterMs, timeZone));
  for (let ahead = 0; ahead < MOST_DAYS_AHEAD; ahead += 1) {
    const date = today.add({ days: ahead });
    const matches = [cron.days.includes(date.day), cron.weekdays.includes(getDayOfWeek(date, 'en-US'))];
    if (!cron.months.includes(date.month)) continue;
    if (!(cron.takesEitherDay ? matches.some(Boolean) : matches.every(Boolean))) continue;
    for (const hour of cron.hours) {
      for (const minute of cron.minutes) {
        const ms = toZoned(toCalendarDateTime(date, new Time(hour, minute)), timeZone)
          .toDate()
          .getTime();
        if (ms > afterMs) return ms;
      }
    }
  }
  return null;
}

/** Returns an empty list if any part of the field is invalid. */
function numbersOf(field: string, least: number, most: number): number[] {
  const numbers = new Set<number>();
  for (const part of field.split(',')) {
    const match = /^(?:\*|(\d+)(?:-(\d+))?)(?:\/([1-9]\d*))?$/.exec(part);
    if (!match) return [];
    const [, first, last, step] = match;
    const from = Number(first ?? least);
    const to = Number(last ?? (first && !step ? first : most));
    if (from < least || to > most || from > to) return [];
    for (let number = from; number <= to; number += Number(step ?? 1)) numbers.add(number);
  }
  return [...numbers].sort((one, other) => one - other);
}
