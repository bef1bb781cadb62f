import { drawnText } from '../custom-table/field-input/long-text';
import { compactJson } from '../json/readable-json';
import { toVisibleText } from '../text/visible-text';
import { parseToDate } from '../time/time-words';
import { deviceTimeText } from '../time/device-time-text';

/** Shown for a missing value. A 0 would be wrong, for example as a price. */
export const EMPTY_CELL = '—';

/** `type` is that of the column. A value of an unknown type is shown as text. */
export function cellText(type: string, value: unknown): string {
  if (value === null || value === undefined) return EMPTY_CELL;
  const text = toVisibleText(
    drawnText(typeof value === 'object' ? compactJson(value) : String(value as string | number | boolean)),
  );

  if (type === 'datetime') {
    const moment = typeof value === 'number' ? new Date(value) : parseToDate(text);
    return moment && !Number.isNaN(moment.getTime()) ? deviceTimeText(moment) : text;
  }
  if (type !== 'number' && type !== 'points') return text;
  if (text.trim() === '') return EMPTY_CELL;

  const number = Number(text);
  if (!Number.isFinite(number)) return text;
  return type === 'points'
    ? pointsText(number)
    : number.toLocaleString(undefined, { maximumFractionDigits: 3 });
}

/** Calculates with whole numbers like the site does, so that both show the same amounts. */
export function pointsText(milliPoints: number): string {
  const amount = Math.round(Math.abs(milliPoints));
  const thousandths = amount % 1000;
  const whole = ((amount - thousandths) / 1000).toLocaleString('en-US');
  const part = String(thousandths).padStart(3, '0').replace(/0+$/, '');
  return `${milliPoints < 0 && amount > 0 ? '-' : ''}${whole}${part && `.${part}`}`;
}
