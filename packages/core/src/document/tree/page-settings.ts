import { isPlainRecord } from '../../value/is-plain-record';
import { isRecord } from '../../value/is-record';
import { parsedJson } from '../../json/parsed-json';

export type PageSettings = Record<string, unknown>;

/** Reads the `settings` column of a synced page. */
export function parsePageSettings(text: string | null): PageSettings | null {
  const value = text ? parsedJson(text) : null;
  return isPlainRecord(value) ? value : null;
}

/** Reads a boolean setting like the site does: "0", an empty list and an empty object are false too. */
export function flagOf(settings: PageSettings | null, key: string): boolean {
  if (!settings || !Object.hasOwn(settings, key)) return false;
  const value = settings[key];
  return isRecord(value) ? Object.keys(value).length > 0 : Boolean(value) && value !== '0';
}
