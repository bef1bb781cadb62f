import { ITEM_ROOT } from './data-path';
import { schemaForItems } from './schema';
import { flattenSchema, collapsedWhileSearching, type SchemaRows } from './schema-rows';
import { searchSchema } from './schema-search';

export interface ItemPick {
  /** The index of the shown item. */
  at: number;
  count: number;
}

export interface SchemaList extends SchemaRows {
  /** Null if there is only one item. */
  pick: ItemPick | null;
  /** True if the items have no fields. */
  empty: boolean;
  /** True if the items have fields, but none matches the search. */
  noMatch: boolean;
  /** The number of matches as a text. Empty without a search. */
  countLine: string;
  /** The ids of the collapsed rows. */
  collapsed: ReadonlySet<string>;
}

export interface SchemaListOptions {
  at: number;
  collapsed: ReadonlySet<string>;
  search: string;
  root?: string;
}

export const itemPickLabel = ({ at, count }: ItemPick): string => `第 ${at + 1} 筆，共 ${count} 筆`;

/** Null for a single item, because there is nothing to pick. */
export const itemPick = (items: readonly unknown[], at: number): ItemPick | null =>
  items.length > 1 ? { at: Math.min(at, items.length - 1), count: items.length } : null;

/** The content of the view 結構 for a list of items. */
export function schemaListOf(
  items: readonly unknown[],
  { at, collapsed, search, root = ITEM_ROOT }: SchemaListOptions,
): SchemaList {
  const isSearched = search.trim() !== '';
  const pick = itemPick(items, at);
  const schema = schemaForItems(items, pick?.at ?? 0);
  const found = searchSchema(schema, search);
  const shownCollapsed = collapsedWhileSearching(collapsed, search);
  const { rows, cut } = found.schema
    ? flattenSchema(found.schema, { root, collapsed: shownCollapsed })
    : { rows: [], cut: false };
  return {
    pick: schema.canOpen ? pick : null,
    rows,
    cut: cut || found.cut,
    empty: !schema.canOpen,
    noMatch: schema.canOpen && rows.length === 0,
    countLine: isSearched && rows.length > 0 ? fieldCountLine(rows.length, cut || found.cut) : '',
    collapsed: shownCollapsed,
  };
}

const fieldCountLine = (count: number, isCut: boolean) =>
  isCut ? `找到 ${count} 個以上的欄位` : `找到 ${count} 個欄位`;
