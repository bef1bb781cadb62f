import { isPlainRecord } from '../value/is-plain-record';
import { parsedJson } from '../json/parsed-json';

/** Data of any shape from the site. Check the type of each value before using it. */
export type Metadata = Record<string, unknown>;

/** Returns null unless the text is a JSON object. */
export function safeJsonParse(text: string | null | undefined): Metadata | null {
  const value = text ? parsedJson(text) : null;
  return isPlainRecord(value) ? value : null;
}
