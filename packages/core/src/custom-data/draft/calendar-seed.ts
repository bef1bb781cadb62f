import { parseDateTime, toCalendarDate } from '@internationalized/date';
import type { FormRange } from '../../calendar/form-range';
import type { CustomTableField } from '../../custom-table/field/custom-table-field';
import type { DatetimeFieldValue } from '../../datetime/datetime-field';

/** The field on which a calendar's events stand, among those of its table. */
export interface CalendarSeedSource {
  fieldId: number | null;
  fields: readonly Pick<CustomTableField, 'id' | 'datetime_mode'>[];
}

/** The value that a new row takes from the range that was picked in the calendar. */
export function calendarSeedValue(
  source: CalendarSeedSource | null,
  range: FormRange | null,
): { fieldId: number; value: DatetimeFieldValue } | null {
  const field = source?.fields.find(({ id }) => id === source.fieldId);
  if (!field || !range) return null;
  const [start, end] = [parseDateTime(range.start), parseDateTime(range.end)];
  // The calendar may work in another zone than the device, and the event has to stand where it was put.
  const instantOf = (wallClock: typeof start) => wallClock.toDate(range.zone).toISOString();
  return { fieldId: field.id, value: valueIn(field) };

  function valueIn({ datetime_mode: mode }: Pick<CustomTableField, 'datetime_mode'>): DatetimeFieldValue {
    if (mode === 'range')
      return { start: instantOf(start), end: isOneWholeDay(range!) ? null : instantOf(end) };
    return mode === 'date' ? toCalendarDate(start).toDate(range!.zone).toISOString() : instantOf(start);
  }
}

/** What a click on a day gives: that day from its first minute to its last. */
const isOneWholeDay = ({ start, end }: FormRange) =>
  start.endsWith('T00:00') && end === start.replace('T00:00', 'T23:59');
