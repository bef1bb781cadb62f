import { isFilledText } from '../../text/is-filled-text';
import { isPlainRecord } from '../../value/is-plain-record';
import type { RowLayoutEntry } from '../field-layout/row-layout';
import { fieldTokenOf, type FieldLayoutToken } from '../field-layout/field-layout';
import { isBlankLikeTheServer, trimLikeTheServer } from '../trim-like-the-server';
import type { CustomTableField } from './custom-table-field';
import type { CustomTableFieldType } from './field-type';
import { isKnownFieldType } from './field-type-traits';
import { linkIsFilled, relationIsFilled } from './relation-value';

type FilledField = Pick<CustomTableField, 'type' | 'datetime_mode'>;

interface FilledRule {
  item: (item: unknown, field: FilledField) => boolean;
  /**
   * Checks the whole value in place of `item`. Needed for 關聯, whose value may also be an object with a list of rows.
   */
  whole?: (value: unknown) => boolean;
}

const isWord = (item: unknown) => typeof item === 'string' && !isBlankLikeTheServer(item);
const byWords: FilledRule = { item: (item) => isWord(item) || Number.isFinite(item) };

const FILLED_RULES: Record<CustomTableFieldType, FilledRule> = {
  string: byWords,
  number: {
    item: (item) =>
      Number.isFinite(typeof item === 'string' && isWord(item) ? Number(trimLikeTheServer(item)) : item),
  },
  datetime: {
    item: (item, { datetime_mode }) =>
      datetime_mode === 'range'
        ? isPlainRecord(item) && isWord(item.start) && isWord(item.end)
        : isWord(item),
  },
  checkbox: { item: (item) => item === true },
  url: byWords,
  email: byWords,
  phone: byWords,
  select: { item: isFilledText },
  user: { item: (item) => isFilledText(item) || (isPlainRecord(item) && isFilledText(item.id)) },
  picture: { item: (item) => isFilledText(item) || (isPlainRecord(item) && typeof item.url === 'string') },
  relation: { item: linkIsFilled, whole: relationIsFilled },
  created_at: byWords,
  updated_at: byWords,
  created_by: byWords,
  row_id: byWords,
  rollup: byWords,
  formula: byWords,
};

const ruleOf = ({ type }: FilledField) => (isKnownFieldType(type) ? FILLED_RULES[type] : byWords);

/** Whether the field has a value. A row cannot be saved while a required field has none. */
export function fieldIsFilled(field: FilledField, value: unknown): boolean {
  const { item, whole } = ruleOf(field);
  if (whole) return whole(value);
  return Array.isArray(value) ? value.some((each) => item(each, field)) : item(value, field);
}

export const titleIsFilled = (title: unknown): boolean => isWord(title);

/** Blocks that count as content although they have no text. */
const CONTENT_NODES: unknown[] = ['image', 'fileBlock', 'bookmark'];

export function bodyIsFilled(doc: unknown): boolean {
  const waiting = [doc];
  while (waiting.length > 0) {
    const node = waiting.pop();
    if (!isPlainRecord(node)) continue;
    if (CONTENT_NODES.includes(node.type) || (node.type === 'text' && isWord(node.text))) return true;
    if (Array.isArray(node.content)) for (const child of node.content) waiting.push(child);
  }
  return false;
}

/** The required fields that are shown and empty. `values` are the values on the screen, including unsaved ones. */
export function emptyRequiredCards(
  layout: readonly RowLayoutEntry[],
  values: Readonly<Record<number, unknown>>,
  title: string | null,
  bodyFilled: boolean,
): FieldLayoutToken[] {
  return layout.flatMap((entry): FieldLayoutToken[] => {
    if (entry.settings?.required !== true) return [];
    if (entry.kind === 'title') return titleIsFilled(title) ? [] : ['title'];
    if (entry.kind === 'body') return bodyFilled ? [] : ['content'];
    const { field } = entry;
    return fieldIsFilled(field, values[field.id]) ? [] : [fieldTokenOf(field.id)];
  });
}
