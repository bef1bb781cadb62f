/*
 * Reads the loosely typed values of a schedule trigger into a schedule. It first gathers every
 * field, with defaults for absent ones, and then keeps those that the chosen mode uses.
 */
import { FIELDS_OF_MODE, type ScheduleMode } from '@velmora/core/ai-agent/scheduled-work/schedule-fields';
import type { Schedule } from '@velmora/core/ai-agent/scheduled-work/scheduled-work-endpoints';
import { ownValue } from '@velmora/core/value/own-value';
import { pickedChoices, wholeNumberIn } from '@velmora/core/workflow/node-form/field-values';
import { textOf } from '@velmora/core/workflow/node-form/held-values';

/** The schedule that the values of a trigger describe. It is not checked yet. */
export function scheduleIn(values: Readonly<Record<string, unknown>>): Schedule {
  // The default also applies to a value that `wholeNumberIn` cannot read.
  const number = (key: string, absent: number) => wholeNumberIn(values[key]) ?? absent;
  const all: Omit<Schedule, 'mode'> = {
    everyCount: number('everyCount', 1),
    everyUnit: textOf(values.everyUnit) || 'hours',
    atHour: number('atHour', 9),
    atMinute: number('atMinute', 0),
    weekdays: pickedChoices(values.weekdays).map(String),
    cron: textOf(values.cron),
  };
  const mode = textOf(values.mode);
  // An unknown mode uses no fields, so the result holds `mode` alone and the caller's check has to
  // judge it.
  const used: readonly string[] = ownValue(FIELDS_OF_MODE, mode as ScheduleMode) ?? [];
  return { mode, ...Object.fromEntries(Object.entries(all).filter(([key]) => used.includes(key))) };
}
