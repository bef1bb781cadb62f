import { cutText } from '../../text/cut-text';
import type { IconName } from '../../look/icons';
import { dragTip, expressionFor, ITEM_ROOT, pillLabel } from './data-path';
import type { SchemaField, SchemaType } from './schema';

export interface SchemaRow {
  /** The key under which the row is shut. */
  id: string;
  /** How deep it is nested: 0 for a field of the item itself. */
  level: number;
  key: string;
  type: SchemaType;
  icon: IconName;
  value: string;
  canOpen: boolean;
  /** What a drag of the row writes, what it shows on its way, and what the row tells of it before. */
  expression: string;
  label: string;
  tip: string;
}

export interface SchemaRows {
  rows: readonly SchemaRow[];
  /** Whether there are more rows than are drawn. */
  cut: boolean;
}

export const MOST_ROWS = 1000;

const TYPE_ICONS: Record<SchemaType, IconName> = {
  object: 'braces',
  array: 'bulletList',
  text: 'text',
  number: 'hash',
  boolean: 'checkSquare',
  null: 'minus',
};

/** A value is read at a glance here. The other views show all of it. */
const LONGEST_VALUE = 120;

export interface FlattenOptions {
  root?: string;
  shut?: ReadonlySet<string>;
  /** Tells the rows of several groups apart. */
  group?: string;
  limit?: number;
}

/** The fields of a schema as rows, each before the fields in it. The schema itself is no row. */
export function flattenSchema(
  schema: SchemaField,
  { root = ITEM_ROOT, shut = new Set(), group = '', limit = MOST_ROWS }: FlattenOptions = {},
): SchemaRows {
  const rows: SchemaRow[] = [];
  /** Returns whether there was room for all. */
  const walk = (fields: readonly SchemaField[], level: number): boolean => {
    for (const field of fields) {
      const { key, type, path, text, canOpen } = field;
      if (rows.length >= limit) return false;
      const expression = expressionFor(path, root);
      const id = group === '' ? expression : `${group}|${expression}`;
      const value = cutText(text, LONGEST_VALUE, '…');
      rows.push({
        id,
        level,
        key,
        type,
        icon: TYPE_ICONS[type],
        value,
        canOpen,
        expression,
        label: pillLabel(path),
        tip: dragTip(path, root),
      });
      if (canOpen && !shut.has(id) && !walk(field.children, level + 1)) return false;
    }
    return true;
  };
  return { cut: !walk(schema.children, 0), rows };
}

/** The key under which the header over a group's rows is shut. It is no Expression, as those of the rows are. */
export const headerId = (groupId: string): string => `header ${groupId}`;

/** What was searched for must not stay hidden in a row that is shut. The headers stay as they are. */
export const shutWhileSearching = (shut: ReadonlySet<string>, search: string): ReadonlySet<string> =>
  search.trim() === '' ? shut : new Set([...shut].filter((id) => id.startsWith(headerId(''))));
