/*
 * Checks sorting from the offers of a table to the lines a person changes and the orders that are
 * sent. Lines are written as short texts and turned back into text for comparison, so both their
 * sequence and their directions are tested.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { customTableShape } from '../table/custom-table';
import { ordersQuery, type SortLine } from './sort-line';
import {
  clearSortLines,
  isSameSorting,
  moveSortLine,
  nextPressSays,
  pressColumnLine,
  setSortDirection,
  sortLinesOf,
} from './sort-lines';
import { sortLineOffersOf } from './sort-offers';

/** Makes lines from a text. "a+ b- c" sorts by a ascending, then by b descending, and not by c. */
const lines = (text: string): SortLine[] =>
  text.split(' ').map((line) => ({
    key: line.replace(/[+-]$/, ''),
    direction: line.endsWith('+') ? 'asc' : line.endsWith('-') ? 'desc' : null,
  }));
const written = (sorting: readonly SortLine[]) =>
  sorting.map(({ key, direction }) => key + (direction ? { asc: '+', desc: '-' }[direction] : '')).join(' ');

test('offers 標題, the fields that can be sorted and the times of the row, each once', () => {
  // The negative `sort_order` reverses the list, so field 5 comes before field 2 and claims the
  // key `created_at`.
  const fields = ['number', 'created_at', 'formula', 'select', 'created_at', 'later'].map((type, place) => ({
    id: place + 1,
    name: `欄${place + 1}`,
    type,
    sort_order: -place,
  }));
  const table = v.parse(customTableShape, { id: 't', name: '書', fields });
  const offered = (words?: Record<string, string>) =>
    sortLineOffersOf(table, words)
      .map(({ key, label }) => `${key}:${label}`)
      .join(' ');
  // Formulas and the unknown type 'later' have no sort kind. 欄2 is dropped as a second
  // `created_at`, and only the missing `updated_at` is added at the end.
  expect(offered()).toBe('title:標題 created_at:欄5 4:欄4 1:欄1 updated_at:更新時間');
  // The map names field 4 alone, so 標題 and 欄5 are hidden. The row's creation time is still
  // offered, now under its default label.
  expect(offered({ 'field:4': 'view' })).toBe('4:欄4 created_at:建立時間 updated_at:更新時間');
});

test.each([
  ['b- a+ b+ gone-', 'b- a+ c'],
  ['c', 'c a b'],
])('the stored lines "%s" are read as "%s"', (kept, read) => {
  const offers = ['a', 'b', 'c'].map((key) => ({ key }));
  // The first of two equal keys wins, keys without an offer are dropped, and offers without a line
  // follow unsorted.
  expect(written(sortLinesOf(lines(kept), offers))).toBe(read);
  // The direction 'up' is invalid, so the whole list is ignored and the default order returns.
  expect(written(sortLinesOf([...lines(kept), { key: 'a', direction: 'up' }], offers))).toBe('a b c');
});

test('a column cycles through ascending, descending and unsorted, and no more columns are sorted than the site accepts', () => {
  const pressed = (text: string) => written(pressColumnLine(lines(text), 'a'));
  expect(['b- a', 'b- a+', 'b- a-'].map(pressed)).toEqual(['b- a+', 'b- a-', 'b- a']);
  expect([null, 'asc' as const, 'desc' as const].map((now) => nextPressSays(now, 'number'))).toEqual([
    '由小到大',
    '由大到小',
    '不排序',
  ]);

  // Five lines are active, which is the limit, so 6 cannot be activated but 5 can still change
  // direction.
  const full = lines('1+ 2+ 3+ 4+ 5+ 6');
  expect(isSameSorting(setSortDirection(full, '6', 'asc'), full)).toBe(true);
  expect(written(setSortDirection(full, '5', 'desc'))).toBe('1+ 2+ 3+ 4+ 5- 6');
  // The target 6 equals the number of lines and means the end.
  expect(written(moveSortLine(full, 0, 6))).toBe('2+ 3+ 4+ 5+ 6 1+');
  expect(isSameSorting(moveSortLine(full, 1, 2), full)).toBe(true);
  expect(ordersQuery(clearSortLines(full))).toEqual([]);
});
