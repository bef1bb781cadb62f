import { printExactJson } from '../../json/long-number';
import { isRecord } from '../../value/is-record';

/**
 * Any value as a text for a table cell or a text box. Lists and objects become JSON, unless they are nested too deeply.
 */
export function cellText(value: unknown): string {
  if (value === null || value === undefined) return '';
  if (!isRecord(value)) return String(value as string | number | boolean);
  try {
    return printExactJson(value)!;
  } catch {
    return TOO_DEEP;
  }
}

const TOO_DEEP = '（層數太多，無法顯示）';
