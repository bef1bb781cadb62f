import { parseClock } from '../../datetime/datetime-picker-draft';
import type { FieldDraft, FieldPatch } from './field-draft';

export type TimeLimitKey = 'datetime_min_time' | 'datetime_max_time';
export type TimeLimits = Pick<FieldDraft, TimeLimitKey>;

export interface TimeLimitChoice {
  value: number;
  label: string;
  disabled: boolean;
}

/** The options for one limit. Values that would put the earliest time after the latest are disabled. */
export interface TimeLimitPanel {
  hour: number | null;
  minute: number | null;
  hours: TimeLimitChoice[];
  minutes: TimeLimitChoice[];
}

const MINUTE_STEP = 5;
const clockText = (minutes: number) => `${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}`;
const twoDigits = (figure: number) => String(figure).padStart(2, '0');

/** In minutes since midnight. */
function limitOf(limits: TimeLimits, key: TimeLimitKey): number | null {
  const clock = parseClock(limits[key]);
  return clock && clock.hour * 60 + clock.minute;
}

/** The range that this limit can have without passing the other one. */
function roomOf(limits: TimeLimits, key: TimeLimitKey): [from: number, to: number] {
  return key === 'datetime_min_time'
    ? [0, limitOf(limits, 'datetime_max_time') ?? 24 * 60 - 1]
    : [limitOf(limits, 'datetime_min_time') ?? 0, 24 * 60 - 1];
}

export function timeLimitPanelOf(limits: TimeLimits, key: TimeLimitKey): TimeLimitPanel {
  const limit = limitOf(limits, key);
  const [from, to] = roomOf(limits, key);
  const hour = limit === null ? null : Math.floor(limit / 60);
  const minute = limit === null ? null : limit % 60;
  const choice = (value: number, first: number, last: number): TimeLimitChoice => ({
    value,
    label: twoDigits(value),
    disabled: last < from || first > to,
  });
  const steps = Array.from({ length: 60 }, (_, each) => each).filter(
    (each) => each % MINUTE_STEP === 0 || each === minute,
  );
  return {
    hour,
    minute,
    hours: Array.from({ length: 24 }, (_, each) => choice(each, each * 60, each * 60 + 59)),
    minutes: steps.map((each) => {
      const time = (hour ?? 0) * 60 + each;
      return choice(each, time, time);
    }),
  };
}

/**
 * The minute is kept when the hour changes, unless that would pass the other limit. Without an hour there is no limit.
 */
export function timeLimitHourPatch(limits: TimeLimits, key: TimeLimitKey, hour: number | null): FieldPatch {
  if (hour === null) return { [key]: null };
  const [from, to] = roomOf(limits, key);
  const time = hour * 60 + ((limitOf(limits, key) ?? 0) % 60);
  return { [key]: clockText(Math.min(Math.max(time, from), to)) };
}

export function timeLimitMinutePatch(limits: TimeLimits, key: TimeLimitKey, minute: number): FieldPatch {
  const limit = limitOf(limits, key);
  return limit === null ? {} : { [key]: clockText(limit - (limit % 60) + minute) };
}
