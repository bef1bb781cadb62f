import { parseDateTime, Time, toCalendarDate, toTime } from '@internationalized/date';
import type { FormRange } from '../../calendar/form-range';
import type { CustomTableField } from '../../custom-table/field/custom-table-field';
import { clampTimeToWindow, type DatetimeFieldValue } from '../../datetime/datetime-field';
import { parseClock, PICKER_MIDNIGHT } from '../../datetime/datetime-picker-draft';
import { sameDayPick } from '../../datetime/datetime-picker-value';

/** The fields of a calendar's table, and the id of the one that holds the time of its events. */
export interface CalendarSeedSource {
  fieldId: number | null;
  fields: readonly CalendarField[];
}

type CalendarField = Pick<CustomTableField, 'id' | 'datetime_mode'> &
  Partial<Pick<CustomTableField, 'datetime_same_day' | 'datetime_min_time' | 'datetime_max_time'>>;

/** The value of a new row for the range that was picked in the calendar. */
export function calendarSeedValue(
  source: CalendarSeedSource | null,
  range: FormRange | null,
): { fieldId: number; value: DatetimeFieldValue } | null {
  const field = source?.fields.find(({ id }) => id === source.fieldId);
  if (!field || !range) return null;
  const [start, end] = [parseDateTime(range.start), parseDateTime(range.end)];
  // The calendar may use another time zone than the device, and the event must be at the picked time.
  const instantOf = (wallClock: typeof start) => wallClock.toDate(range.zone).toISOString();
  return { fieldId: field.id, value: valueIn(field) };

  function valueIn(picked: CalendarField): DatetimeFieldValue {
    const { datetime_mode: mode } = picked;
    if (mode === 'range' && picked.datetime_same_day) return rangeWithinDay(picked);
    if (mode === 'range')
      return { start: instantOf(start), end: isOneWholeDay(range!) ? null : instantOf(end) };
    return mode === 'date' ? toCalendarDate(start).toDate(range!.zone).toISOString() : instantOf(start);
  }

  /** A range within the first picked day and the hours that the field allows, like the field's own picker makes it. */
  function rangeWithinDay(picked: CalendarField): DatetimeFieldValue {
    const isWholeDays = range!.start.endsWith('T00:00') && range!.end.endsWith('T23:59');
    const isOneDay = toCalendarDate(start).compare(toCalendarDate(end)) === 0;
    const window = { min: parseClock(picked.datetime_min_time), max: parseClock(picked.datetime_max_time) };
    const held = (time: Time) => clampTimeToWindow(time, window.min, window.max);
    const times = {
      start: isWholeDays ? null : held(toTime(start)),
      end: isWholeDays ? null : held(isOneDay ? toTime(end) : LAST_MINUTE),
    };
    const { draft } = sameDayPick(toCalendarDate(start), times, window, PICKER_MIDNIGHT);
    const hasTimes = draft.end.compare(draft.start) > 0;
    return { start: instantOf(draft.start), end: hasTimes ? instantOf(draft.end) : null };
  }
}

const LAST_MINUTE = new Time(23, 59);

/** Whether the range is one whole day, as after a click on a day in the calendar. */
const isOneWholeDay = ({ start, end }: FormRange) =>
  start.endsWith('T00:00') && end === start.replace('T00:00', 'T23:59');
