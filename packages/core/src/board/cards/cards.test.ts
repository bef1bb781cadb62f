/*
 * Checks the rules for a board's cards: their order, the place of a single card, their reuse
 * between draws, their sharing marks and their grid spans. `card` builds rows from short strings
 * through the real row shape, and the tests compare the ids, indexes or objects that come back.
 * Nothing is rendered. The reader from `drawnCardsReader` remembers its previous list, so its test
 * must make both draws with the same reader.
 */
import { customDataRowShape, type CustomDataRow } from '../../custom-data/row/custom-data-row';
import type { SortLine } from '../../custom-table/row-order/sort-line';
import { tableViewShapes } from '../../table-view/table-view';
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { cardOrderOf, cardPlaceAmong, firstAmongItsPin } from './card-order';
import { cardHeadingOf, cardMarksOf } from './card-words';
import { drawnCardsReader, withCardMembers } from './drawn-cards';
import { spanFor } from './masonry-spans';

/** Reads a card from `id pinned created updated`, with "-" for a missing time. */
function card(text: string): CustomDataRow {
  // The string may stop early: `x 1` leaves the created and updated times undefined, not null.
  const [id, ...times] = text.split(' ');
  const [pinned_at, created_at, updated_at] = times.map((time) => (time === '-' ? null : time));
  return v.parse(customDataRowShape, { id, custom_table_id: 't', pinned_at, created_at, updated_at });
}

// Pinned cards lead in each case. 9 and 10 tie on the updated time 5, and ids compare as text, so
// 9 stands before 10. A missing time counts as empty text: last when descending, first when
// ascending.
test.each<[string, SortLine[], string]>([
  ['no sort lines', [], 'p2 p1 c 9 10 a'],
  ['only inactive sort lines', [{ key: 'title', direction: null }], 'p2 p1 c 9 10 a'],
  ['建立時間 ascending', [{ key: 'created_at', direction: 'asc' }], 'p1 p2 c 10 9 a'],
  ['更新時間 ascending', [{ key: 'updated_at', direction: 'asc' }], 'p2 p1 a 9 10 c'],
])('with %s, the cards have the same order as on the site', (_, lines, expected) => {
  const cards = ['a - 5 -', '10 - 3 5', '9 - 4 5', 'c - - 6', 'p1 1 1 9', 'p2 2 2 1'].map(card);
  const order = cardOrderOf(lines)!;
  // The comparator needs no 0, because differing ids break every tie.
  const sorted = cards.toSorted((one, other) => (order(one, other) ? -1 : 1));
  expect(sorted.map(({ id }) => id).join(' ')).toBe(expected);
});

test('a card is placed among the loaded cards, or after them', () => {
  const rows = ['p 3 1 1', 'b - 1 5', 'a - 1 3'].map(card);
  const order = cardOrderOf([])!;
  // One active line on a field value makes the whole order null, even beside a time line.
  expect(
    cardOrderOf([
      { key: '7', direction: 'asc' },
      { key: 'created_at', direction: 'asc' },
    ]),
  ).toBeNull();
  const placeOf = (text: string, ended: boolean) => cardPlaceAmong(rows, card(text), order, ended);
  // Updated at 4, x falls between b (5) and a (3), at index 2. Updated at 1, it follows all three,
  // so its index is 3 only once the list has ended.
  expect([placeOf('x - 1 4', false), placeOf('x - 1 1', false), placeOf('x - 1 1', true)]).toEqual([
    2,
    null,
    3,
  ]);
  expect([firstAmongItsPin(rows, card('x 1')), firstAmongItsPin(rows, card('x -'))]).toEqual([0, 1]);
});

test('a row has a card in each view of its table, and a card that did not change stays the same object', () => {
  const view = (id: string, table: string) =>
    v.parse(tableViewShapes.board, { id, name: id, custom_table_id: table, board_color_field_id: 1 });
  const fields = [
    { id: 1, type: 'select', options: [{ id: 'x', name: 'X' }], option_colors: { x: 'green' } },
  ];
  const tables = [{ id: 't', fields }] as never;
  const row = { ...card('a - 1 1'), board_titles: { v: '茶', w: '水' }, field_values: { 1: 'x' } };
  const views = [view('v', 't'), view('u', 'other'), view('w', 't')];
  const draw = drawnCardsReader();
  const cards = draw([row, card('b - 1 1')], views, tables);
  expect(cards.map(({ title, color }) => [title, color])).toEqual([
    ['茶', 'green'],
    ['水', 'green'],
    ['', null],
    ['', null],
  ]);
  expect(new Set(cards.map(({ key }) => key)).size).toBe(4);
  // `row` is the same object and `views` and `tables` are unchanged, so its cards are reused. The
  // two cards of b now come first, which moves a's first card to index 2.
  expect(draw([card('b - 1 1'), row], views, tables)[2]).toBe(cards[0]);

  // If a response lacks some members of a card, the old ones stay.
  const { board_titles: _titles, ...fresh } = { ...row, title: '新' };
  expect(withCardMembers(row, fresh)).toMatchObject({ title: '新', board_titles: { v: '茶', w: '水' } });
});

// The last case has no role and is treated like the owner's own row.
test.each([
  [{ my_role: 'owner', is_shared: true, owner: { id: 'lin', name: '林' } }, true, null],
  [{ my_role: 'owner' }, false, null],
  [{ my_role: 'editor', is_shared: true, owner: { id: 'chen', name: '陳' } }, false, '由 陳 分享'],
  [{ my_role: 'viewer', owner: { id: 'chen', name: null } }, false, '由 （未知） 分享'],
  [{ is_shared: true, owner: { id: 'lin', name: '林' } }, true, null],
])('a card for %j shows who shares it', (row, isShared, sharedBy) => {
  expect(cardMarksOf(row)).toEqual({ isShared, sharedBy });
  expect([cardHeadingOf(' ', false), cardHeadingOf('', true)]).toEqual(['無標題', '']);
});

test('a card spans as many grid rows as its height and the gap below it need', () => {
  // (100 + 16) / 4 is exactly 29, while 117 / 4 = 29.25 is rounded up to 30.
  expect([spanFor(100), spanFor(101)]).toEqual([29, 30]);
});
