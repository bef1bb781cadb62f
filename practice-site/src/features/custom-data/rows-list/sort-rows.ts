/*
 * Puts the rows of a table in the order in which a list or a board shows them. Each order is first
 * turned into a line: a reader that takes a sort key from a row, a sign for the direction and a
 * comparer. The keys of each row are then read once, and the sort compares pins on a board, then
 * the lines, then the tie-breakers.
 */
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { sortKindOf } from '@velmora/core/custom-table/row-order/sort-kind';
import type { SortOrders } from '@velmora/core/custom-table/row-order/sort-line';
import { invalid } from '../../../kit/refusal';
import type { Site } from '../../../kit/site';
import { fieldValueKind, itemsOf } from '../field-values';
import type { StoredRow } from '../stored-row';

type SortKey = string | number | null;
type Read = (row: StoredRow) => SortKey;

const ROW_TIMES: Record<string, Read> = {
  created_at: (row) => row.createdAt,
  updated_at: (row) => row.updatedAt,
};
/** Compares times as text, as the program does. */
const newestFirst = (read: (row: StoredRow) => string | null) => (one: StoredRow, other: StoredRow) =>
  plain(read(other) ?? '', read(one) ?? '');

const byWords = new Intl.Collator('zh-TW', { numeric: true });
/**
 * Needs two values of the same type, neither null, unless they are equal.
 */
const plain = (one: SortKey, other: SortKey) => (one === other ? 0 : one! < other! ? -1 : 1);

/** Sorts rows by each of `orders` in turn. Rows without a value come last, whatever the direction. */
export function sortRows(
  site: Site,
  rows: StoredRow[],
  orders: SortOrders,
  fields: CustomTableField[],
  isBoard: boolean,
): StoredRow[] {
  const lines = orders.map(({ key, direction }, at) => {
    // An unknown field, or one without a sort kind, has no reader and refuses the whole request
    // under its position in `orders`.
    const read = ROW_TIMES[key] ?? (key === 'title' ? titleOf : readerOf(site, fields, key));
    if (!read) throw invalid({ [`orders.${at}.key`]: ['不能用這個欄位排序。'] });
    return { read, sign: direction === 'asc' ? 1 : -1, compare: ROW_TIMES[key] ? plain : compareKeys };
  });
  const ties = isBoard
    ? [
        ...(lines.length === 0 ? [newestFirst((row) => row.pinnedAt)] : []),
        newestFirst((row) => row.updatedAt),
      ]
    : [newestFirst((row) => row.createdAt)];
  // The id settles rows with equal times, so the result does not depend on the incoming order.
  ties.push(newestFirst((row) => row.id));

  const keyed = rows.map((row) => ({ row, keys: lines.map(({ read }) => read(row)) }));
  keyed.sort((one, other) => {
    // A pinned row counts 0 and an unpinned one 1, so 0 - 1 puts the pinned row first.
    const pin = isBoard ? Number(!one.row.pinnedAt) - Number(!other.row.pinnedAt) : 0;
    if (pin !== 0) return pin;
    for (const [at, { sign, compare }] of lines.entries()) {
      const [a = null, b = null] = [one.keys[at], other.keys[at]];
      if (a === null || b === null) {
        // Returns before `sign` is applied, which keeps empty values last in descending order too.
        if (a !== b) return a === null ? 1 : -1;
        continue;
      }
      const difference = compare(a, b) * sign;
      if (difference !== 0) return difference;
    }
    for (const compare of ties) {
      const difference = compare(one.row, other.row);
      if (difference !== 0) return difference;
    }
    return 0;
  });
  return keyed.map(({ row }) => row);
}

const titleOf: Read = ({ title }) => title.trim() || null;

function readerOf(site: Site, fields: CustomTableField[], key: string): Read | undefined {
  const field = fields.find(({ id }) => String(id) === key);
  const kind = field && sortKindOf(field);
  if (!field || !kind) return undefined;
  // An empty tick counts 0 rather than null, so it sorts as a value and comes first when
  // ascending.
  if (kind === 'tick') return (row) => itemsOf(row, field).length;
  const { orderOf = String } = fieldValueKind(field.type);
  return (row) => {
    // A field with several items sorts by its first one.
    const [first] = itemsOf(row, field);
    return first === undefined ? null : orderOf(first, field, site);
  };
}

const compareKeys = (one: SortKey, other: SortKey): number =>
  typeof one === 'string' && typeof other === 'string' ? byWords.compare(one, other) : plain(one, other);
