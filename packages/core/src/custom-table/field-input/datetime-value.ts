import type { DatetimeFieldValue } from '../../datetime/datetime-field';
import { isPlainRecord } from '../../value/is-plain-record';
import { textOrNull } from '../../text/text-or-null';

/** The value for a date picker. Null if the stored value has another shape. */
export function datetimeValueOf(value: unknown): DatetimeFieldValue {
  if (typeof value === 'string') return value;
  if (!isPlainRecord(value) || typeof value.start !== 'string') return null;
  return { start: value.start, end: textOrNull(value.end) };
}
