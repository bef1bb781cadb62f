import { toCalendarDate } from '@internationalized/date';
import type { CustomTableField } from '../../custom-table/field/custom-table-field';
import {
  formatFieldDatetime,
  localToInstant,
  parseFieldDatetime,
  type DatetimeFieldValue,
} from '../../datetime/datetime-field';

/** The field on which a calendar's events stand, among those of its table. */
export interface CalendarSeedSource {
  fieldId: number | null;
  fields: readonly Pick<CustomTableField, 'id' | 'datetime_mode'>[];
}

/** Two wall clocks of the device, such as "2026-07-24T14:30". */
export interface LocalRange {
  start: string;
  end: string;
}

/** Whether a range is what a click on a day gives: that day from its first minute to its last. */
export function isSingleDayAllDay(startLocal: string, endLocal: string): boolean {
  const [start, end] = [parseFieldDatetime(startLocal), parseFieldDatetime(endLocal)];
  if (!start || !end || toCalendarDate(start).compare(toCalendarDate(end)) !== 0) return false;
  return start.hour === 0 && start.minute === 0 && end.hour === 23 && end.minute === 59;
}

/** The value that a new row takes from the range that was picked in the calendar. */
export function calendarSeedValue(
  source: CalendarSeedSource | null,
  range: LocalRange | null,
): { fieldId: number; value: DatetimeFieldValue } | null {
  const field = source?.fields.find(({ id }) => id === source.fieldId);
  if (!field || !range) return null;
  const { start, end } = range;
  return { fieldId: field.id, value: valueIn(field) };

  function valueIn({ datetime_mode: mode }: Pick<CustomTableField, 'datetime_mode'>): DatetimeFieldValue {
    if (mode === 'range')
      return {
        start: localToInstant(start),
        end: isSingleDayAllDay(start, end) ? null : localToInstant(end),
      };
    const day = mode === 'date' ? parseFieldDatetime(start) : null;
    return day ? formatFieldDatetime(toCalendarDate(day)) : localToInstant(start);
  }
}
