import { isPlainRecord } from '../value/is-plain-record';
import { parsedJson } from '../json/parsed-json';

/** A loose bag from the site. Every reader checks the type of the value that it takes. */
export type Metadata = Record<string, unknown>;

/** Returns null unless the text holds a JSON object. */
export function safeJsonParse(text: string | null | undefined): Metadata | null {
  const value = text ? parsedJson(text) : null;
  return isPlainRecord(value) ? value : null;
}
