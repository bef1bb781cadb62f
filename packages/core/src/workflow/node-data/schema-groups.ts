import { schemaForItems } from './schema';
import { itemPick, type ItemPick } from './schema-list';
import { flattenSchema, headerId, MOST_ROWS, type SchemaRow } from './schema-rows';
import { searchSchema } from './schema-search';
import { noneWords, loadedRead, wordsForNoRows } from '../../async/read';

/** The fields of one node, which are shown under a header. */
export interface SchemaGroup {
  id: string;
  title: string;
  hint: string;
  iconHtml: string;
  /** Null until the items are loaded. */
  itemCount: number | null;
  /** The beginning of expressions for its items. */
  root: string;
  items: readonly unknown[];
  /** The index of the shown item. */
  itemAt: number;
  state: 'ready' | 'loading' | 'never-ran' | 'failed' | 'no-items';
}

export interface GroupHeader extends Pick<SchemaGroup, 'title' | 'hint' | 'iconHtml' | 'itemCount'> {
  kind: 'header';
  /** The key under which the collapsed state is stored. */
  id: string;
  collapsed: boolean;
  /** Why there are no rows. Empty if there are some. */
  note: string;
  pick: ItemPick | null;
}

export type GroupLine = GroupHeader | { kind: 'row'; row: SchemaRow };

/** The headers and the rows under them. The number of rows is limited for all groups together. */
export function flattenGroups(
  groups: readonly SchemaGroup[],
  { collapsed, search }: { collapsed: ReadonlySet<string>; search: string },
): { lines: readonly GroupLine[]; cut: boolean } {
  let left = MOST_ROWS;
  let isFull = false;
  let isSearchCut = false;
  const lines = groups.flatMap((group): GroupLine[] => {
    const { id, title, hint, iconHtml, itemCount, state, items, itemAt, root } = group;
    const header = { kind: 'header', id: headerId(id), title, hint, iconHtml, itemCount } as const;
    if (collapsed.has(header.id)) return [{ ...header, collapsed: true, note: '', pick: null }];

    const pick = itemPick(items, itemAt);
    const schema = schemaForItems(items, pick?.at ?? 0);
    const found = searchSchema(schema, search);
    const drawn =
      state === 'ready' && found.schema && !isFull
        ? flattenSchema(found.schema, { root, collapsed, group: id, limit: left })
        : { rows: [], cut: false };
    const note = noteFor(state, schema.canOpen, drawn.rows.length, found.schema === null);
    left -= drawn.rows.length;
    isFull ||= drawn.cut;
    isSearchCut ||= found.cut;
    const isReady = state === 'ready' && schema.canOpen;
    return [
      { ...header, collapsed: false, note, pick: isReady ? pick : null },
      ...drawn.rows.map((row) => ({ kind: 'row', row }) as const),
    ];
  });
  return { lines, cut: isFull || isSearchCut };
}

const STATE_NOTES: Record<Exclude<SchemaGroup['state'], 'ready'>, string> = {
  loading: '載入中…',
  'never-ran': '這個節點還沒有執行過。',
  failed: '讀不到這個節點的資料。',
  'no-items': '這次執行沒有輸出資料。',
};

function noteFor(
  state: SchemaGroup['state'],
  hasFields: boolean,
  rowCount: number,
  foundNothing: boolean,
): string {
  if (state !== 'ready') return STATE_NOTES[state];
  if (hasFields && rowCount > 0) return '';
  const words = !hasFields
    ? noneWords('沒有可以看的欄位。')
    : foundNothing
      ? noneWords('找不到符合的欄位。')
      : noneWords('欄位太多，這一段沒有畫出來。');
  return wordsForNoRows(loadedRead([]), words) ?? '';
}
