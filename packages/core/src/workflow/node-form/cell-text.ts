import { isRecord } from '../../value/is-record';

/**
 * Any value as one text, as a cell of a data table or a text box shows it. A list or a map is written as JSON, unless
 * it is nested too deep for that: data may come from any program.
 */
export function cellText(value: unknown): string {
  if (value === null || value === undefined) return '';
  if (!isRecord(value)) return String(value as string | number | boolean);
  try {
    return JSON.stringify(value);
  } catch {
    return TOO_DEEP;
  }
}

const TOO_DEEP = '（層數太多，無法顯示）';
