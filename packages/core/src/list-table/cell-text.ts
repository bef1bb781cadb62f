import { drawnText } from '../custom-table/field-input/long-text';
import { compactJson } from '../json/readable-json';
import { inPlainSight } from '../text/plain-sight';
import { parseToDate } from '../time/time-words';
import { deviceTimeText } from '../time/device-time-text';

/** A missing value is never written as 0, which would say that something cost nothing. */
export const EMPTY_CELL = '—';

/** `type` is the Column Kind. A kind that this build does not know is written as text. */
export function cellText(type: string, value: unknown): string {
  if (value === null || value === undefined) return EMPTY_CELL;
  const text = inPlainSight(
    typeof value === 'object' ? drawnText(compactJson(value)) : String(value as string | number | boolean),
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

/** Works in whole numbers, as the site does, so that both write every amount the same way. */
export function pointsText(milliPoints: number): string {
  const amount = Math.round(Math.abs(milliPoints));
  const thousandths = amount % 1000;
  const whole = ((amount - thousandths) / 1000).toLocaleString('en-US');
  const part = String(thousandths).padStart(3, '0').replace(/0+$/, '');
  return `${milliPoints < 0 && amount > 0 ? '-' : ''}${whole}${part && `.${part}`}`;
}
