import { isFilledText } from '../../text/is-filled-text';
import { isPlainRecord } from '../../value/is-plain-record';

export interface LinkedRow {
  id: string;
  title: string | null;
}

/** The value of a 關聯 field as the site sends it. */
export interface FieldRelationValue {
  /** The linked rows that the person may see. */
  rows: LinkedRow[];
  /** How many other rows are linked. */
  unseen: number;
}

/** Whether an entry refers to a row, either by its id or as an object with an id. */
export const linkIsFilled = (link: unknown): boolean =>
  isFilledText(link) || (isPlainRecord(link) && isFilledText(link.id));

/** Whether the value links to any row. Accepts both the form of the site's responses and that of requests. */
export function relationIsFilled(value: unknown): boolean {
  if (Array.isArray(value)) return value.some(linkIsFilled);
  if (isPlainRecord(value) && Array.isArray(value.rows))
    return value.rows.length > 0 || (typeof value.unseen === 'number' && value.unseen > 0);
  return linkIsFilled(value);
}
