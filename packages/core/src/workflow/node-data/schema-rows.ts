import { cutText } from '../../text/cut-text';
import type { IconName } from '../../look/icons';
import { dragTip, expressionFor, ITEM_ROOT, pillLabel } from './data-path';
import type { SchemaField, SchemaType } from './schema';

export interface SchemaRow {
  /** The key under which the collapsed state is stored. */
  id: string;
  /** The level: 0 for a field of the item itself. */
  level: number;
  key: string;
  type: SchemaType;
  icon: IconName;
  value: string;
  canOpen: boolean;
  /** The text that is inserted when the row is dragged, the label during the drag, and the tooltip before it. */
  expression: string;
  label: string;
  tip: string;
}

export interface SchemaRows {
  rows: readonly SchemaRow[];
  /** Whether there are more rows than are shown. */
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

/** Long values are cut off in this view. The other views show them completely. */
const LONGEST_VALUE = 120;

export interface FlattenOptions {
  root?: string;
  collapsed?: ReadonlySet<string>;
  /** Distinguishes the rows of several groups. */
  group?: string;
  limit?: number;
}

/** The fields of a schema as rows. Each is followed by the fields in it. The schema itself has no row. */
export function flattenSchema(
  schema: SchemaField,
  { root = ITEM_ROOT, collapsed = new Set(), group = '', limit = MOST_ROWS }: FlattenOptions = {},
): SchemaRows {
  const rows: SchemaRow[] = [];
  /** Returns false if the limit was reached. */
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
      if (canOpen && !collapsed.has(id) && !walk(field.children, level + 1)) return false;
    }
    return true;
  };
  return { cut: !walk(schema.children, 0), rows };
}

/**
 * The id of a group's header, for its collapsed state. The id of a row is an `expression` or `group|expression`, so the two
 * never match.
 */
export const headerId = (groupId: string): string => `header ${groupId}`;

/** During a search, no row is collapsed, so that every match is visible. Collapsed groups stay collapsed. */
export const collapsedWhileSearching = (
  collapsed: ReadonlySet<string>,
  search: string,
): ReadonlySet<string> =>
  search.trim() === '' ? collapsed : new Set([...collapsed].filter((id) => id.startsWith(headerId(''))));
