import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { isDateText } from '@velmora/core/custom-table/field-editor/reads-as';
import { isPlainRecord } from '@velmora/core/value/is-plain-record';
import { startOf } from './field-values';
import { fromTaipeiClock, toTaipeiClock } from './taipei-clock';

// 日期時間 as text, in a file and in a field of another type.

/** A range without an end is written as its start alone. */
export function datetimeText(item: unknown): string {
  const end = isPlainRecord(item) && typeof item.end === 'string' ? [item.end] : [];
  return [startOf(item), ...end].map(momentText).join(' ~ ');
}

/** Parses the text as a value of the field. Undefined if it is none. */
export function datetimeIn(text: string, { datetime_mode: mode }: CustomTableField): unknown {
  const moments = text.split(' ~ ').map(momentIn);
  if (mode !== 'range') return moments.length === 1 ? moments[0] : undefined;
  const [start, end = null] = moments;
  const isRead = moments.length <= 2 && !moments.includes(undefined);
  return isRead ? { start, end } : undefined;
}

/** The time in Taipei, in the form that spreadsheets know. A time with fractions of a second stays as it is. */
export function momentText(iso: string): string {
  const [day = '', time = ''] = toTaipeiClock(iso).toISOString().slice(0, -1).split('T');
  if (time === '00:00:00.000') return day;
  return time.endsWith(':00.000')
    ? `${day} ${time.slice(0, 5)}`
    : time.endsWith('.000')
      ? `${day} ${time.slice(0, 8)}`
      : iso;
}

const SHEET_DATE = /^(\d{4})[-/](\d{1,2})[-/](\d{1,2})(?: (\d{1,2}):(\d{2})(?::(\d{2}))?)?$/;

function momentIn(text: string): string | undefined {
  const [, ...parts] = SHEET_DATE.exec(text.trim()) ?? [];
  if (parts.length === 0) {
    const isWhole = isDateText(text.trim()) && /Z|[+-]\d{2}:?\d{2}$/.test(text.trim());
    return isWhole ? text.trim() : undefined;
  }
  const [year = 0, month = 1, day = 0, hour = 0, minute = 0, second = 0] = parts.map((part) =>
    Number(part ?? 0),
  );
  const clock = new Date(Date.UTC(year, month - 1, day, hour, minute, second));
  const isReal =
    clock.getUTCMonth() === month - 1 && clock.getUTCDate() === day && clock.getUTCHours() === hour;
  return isReal && minute < 60 && second < 60 ? fromTaipeiClock(clock) : undefined;
}
