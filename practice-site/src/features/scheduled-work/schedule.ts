/*
 * Turns a stored schedule and its time zone into words for people and a function that finds the
 * next run after a given moment. `timetableOf` checks the zone and the fields first and throws on
 * the first fault, so a caller can also use it just to validate. Daily and weekly schedules are
 * rewritten as Cron expressions and share the path of the `cron` mode, where the zone matters;
 * `every` is plain addition of milliseconds.
 */
import {
  EVERY_COUNT_RANGE,
  EVERY_UNIT_OPTIONS,
  HOUR_RANGE,
  MINUTE_RANGE,
  WEEKDAY_OPTIONS,
} from '@velmora/core/ai-agent/scheduled-work/schedule-fields';
import type { Schedule } from '@velmora/core/ai-agent/scheduled-work/scheduled-work-endpoints';
import { DISPLAY_TIME_ZONE } from '@velmora/core/time/time-words';
import { invalid } from '../../kit/refusal';
import { nextCronMs, parseCron } from './cron';

/** A schedule that the site understands. */
export interface Timetable {
  words: string;
  nextMs(afterMs: number): number | null;
}

/**
 * A day is a fixed 24 hours here, so a run planned every day moves by an hour on the local clock
 * when summer time starts or ends.
 */
const UNIT_MS = { minutes: 60_000, hours: 3_600_000, days: 86_400_000 };

/** Ends the request with a 422 that says what is wrong with the schedule or the zone. */
export function timetableOf(schedule: Schedule, timeZone: string | null): Timetable {
  const zone = timeZone ?? DISPLAY_TIME_ZONE;
  if (!isTimeZone(zone)) throw invalid({ time_zone: ['不認得這個時區。'] });

  const byCron = (words: string, expression: string): Timetable => {
    const cron = parseCron(expression);
    if (!cron)
      throw wrong('看不懂這個 Cron 運算式。它要有五個欄位：分、時、日、月、星期，例如 0 9 * * 1-5。');
    return { words, nextMs: (afterMs) => nextCronMs(cron, afterMs, zone) };
  };
  // Only the words are padded: hour 9, minute 5 and weekday `0` give the clock `09:05` and the
  // expression `5 9 * * 0`.
  const atTime = (dayWords: string, weekdays: string): Timetable => {
    const hour = within(schedule.atHour, HOUR_RANGE, '小時');
    const minute = within(schedule.atMinute, MINUTE_RANGE, '分鐘');
    const clock = [hour, minute].map((number) => String(number).padStart(2, '0')).join(':');
    return byCron(`${dayWords} ${clock}`, `${minute} ${hour} * * ${weekdays}`);
  };

  switch (schedule.mode) {
    case 'every': {
      const unit = EVERY_UNIT_OPTIONS.find(({ value }) => value === schedule.everyUnit);
      if (!unit) throw wrong('請選擇間隔的單位。');
      const count = within(schedule.everyCount, EVERY_COUNT_RANGE[unit.value], '間隔');
      return {
        words: `每 ${count} ${unit.label}`,
        nextMs: (afterMs) => afterMs + count * UNIT_MS[unit.value],
      };
    }
    case 'daily':
      return atTime('每天', '*');
    case 'weekly': {
      // Filtering the options, not the given days, puts the days in the order of the options and
      // drops duplicates and unknown values.
      const days = WEEKDAY_OPTIONS.filter(({ value }) => schedule.weekdays?.includes(value));
      if (days.length === 0) throw wrong('請至少選一天。');
      return atTime(
        `每${days.map(({ label }) => label).join('、')}`,
        days.map(({ value }) => value).join(','),
      );
    }
    case 'cron':
      return byCron(`Cron：${schedule.cron?.trim()}`, schedule.cron ?? '');
    default:
      throw wrong('不認得這個排程模式。');
  }
}

const wrong = (sentence: string) => invalid({ schedule: [sentence] });

function within(
  number: number | undefined,
  { min, max }: { min: number; max: number },
  what: string,
): number {
  if (number === undefined || !Number.isInteger(number) || number < min || number > max)
    throw wrong(`${what}必須是 ${min} 到 ${max} 的整數。`);
  return number;
}

export function isTimeZone(timeZone: string): boolean {
  try {
    // `Intl.DateTimeFormat` throws a RangeError for a zone it does not know, so the result is
    // false only through the catch.
    return Boolean(new Intl.DateTimeFormat('en', { timeZone }));
  } catch {
    return false;
  }
}
