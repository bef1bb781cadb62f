import { isFilledText } from '../../text/is-filled-text';
import { isPlainRecord } from '../../value/is-plain-record';

export interface LinkedRow {
  id: string;
  title: string | null;
}

/** The value of a 關聯 field as the site answers it. */
export interface FieldRelationValue {
  /** The linked rows that the reader sees. */
  rows: LinkedRow[];
  /** How many more are linked. */
  unseen: number;
}

/** Whether an entry of a value that a box holds names a row: by its id, or as a record that carries it. */
export const linkIsFilled = (link: unknown): boolean =>
  isFilledText(link) || (isPlainRecord(link) && isFilledText(link.id));

/** Whether the value links any row, as the site answers it or as a save sends it. */
export function relationIsFilled(value: unknown): boolean {
  if (Array.isArray(value)) return value.some(linkIsFilled);
  if (isPlainRecord(value) && Array.isArray(value.rows))
    return value.rows.length > 0 || (typeof value.unseen === 'number' && value.unseen > 0);
  return linkIsFilled(value);
}
