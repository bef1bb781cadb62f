/*
 * Tests the column rules of the dataset grid: order, visibility, freezing, wrapping and sorting. A
 * small table and a view are built through the real schemas, and most tests pass the columns from
 * `gridColumns` on to the function under test, so they also depend on which columns that call
 * returns.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { customTableShape, type CustomTable } from '../../custom-table/table/custom-table';
import { tableViewShapes, type DatasetView } from '../../table-view/table-view';
import { freezeAt, freezeChange, freezeFits, frozenColumnIds, frozenLayout } from './column-freeze';
import { columnOrderAfterMove, columnOrderOf, tokenOf, type ColumnDrop } from './column-order';
import { columnDirectionsOf, olderOrderAsLine, readRowOrder } from './column-sort';
import { offersWrap, wrapChange, wrappedColumnIds } from './column-wrap';
import { requiredColumnOf, withTickColumn } from './grid-column';
import { gridColumns } from './grid-columns';

/**
 * The array order and `sort_order` both differ from the order of the ids, so a test can tell that
 * missing columns are added by id. Field 2 is disabled and therefore has a place in the order but
 * no column in the grid.
 */
const FIELDS = [
  { id: 3, name: '數量', type: 'number', sort_order: 0 },
  { id: 1, name: '品名', type: 'string', sort_order: 1 },
  { id: 2, name: '停用', type: 'string', sort_order: 2, is_hidden: true },
];

/**
 * These settings are laid over the parsed table and do not pass through the schema, unlike those
 * of `viewWith`.
 */
const tableWith = (settings: Partial<CustomTable> = {}): CustomTable => ({
  ...v.parse(customTableShape, { id: 't', name: '書', fields: FIELDS }),
  ...settings,
});

const viewWith = (settings: object = {}): DatasetView =>
  v.parse(tableViewShapes.dataset, { id: 'v', name: '出貨', custom_table_id: 't', ...settings });

/** Makes tokens from a text. "title 1 2" means 標題 and two fields. */
const tokens = (text: string) => text.split(' ').map((word) => (Number(word) ? `field:${word}` : word));
const drawn = (table: CustomTable, view: DatasetView) =>
  gridColumns(table, view)
    .map(({ id }) => id)
    .join(' ');

// In the first case the second 3 is skipped because its entry is already used, and 404 and
// `content` match no column. Fields 1 and 2 then follow by id. In the second case the missing
// title goes to the start, while field 1 goes to the end.
test.each([
  ['3 title 3 404 content', '3 title 1 2'],
  ['2 3', 'title 2 3 1'],
  ['', 'title 1 2 3'],
])('the order "%s" is completed to "%s"', (saved, whole) => {
  const view = { column_order: tokens(saved) };
  expect(columnOrderOf(tableWith(), view).map(tokenOf)).toEqual(tokens(whole));
});

// The moved column is taken out before the target is looked up. Moving field 1 after field 3
// leaves title, 2, 3 and then inserts at the end. Null covers a move that gives the same order, a
// target equal to the moved column, and an unknown target.
test.each<[string, ColumnDrop, string | null]>([
  // A hidden column keeps its place among the others.
  ['field:1', { after: 'field:3' }, 'title 2 3 1'],
  ['field:3', { before: 'title' }, '3 title 1 2'],
  ['field:1', { before: 'field:2' }, null],
  ['field:1', { before: 'field:1' }, null],
  ['field:1', { after: 'field:404' }, null],
])('%s is dropped %j', (moved, drop, whole) => {
  const view = { column_order: tokens('title 1 2 3') };
  expect(columnOrderAfterMove(tableWith(), view, moved, drop)).toEqual(whole && tokens(whole));
});

test('shows the columns that are shown by the table and the view and that the person may see', () => {
  expect(drawn(tableWith(), viewWith())).toBe('open title 1 3');
  expect(drawn(tableWith(), viewWith({ hidden_columns: ['field:1'] }))).toBe('open title 3');
  expect(drawn(tableWith({ title_hidden: true }), viewWith())).toBe('open 1 3');
  // Once the view names words for fields, a column without one is left out, so the title and field
  // 1 disappear as well.
  expect(drawn(tableWith(), viewWith({ field_words: { 'field:3': 'view' } }))).toBe('open 3');

  const field_layout = [
    { entry: 'field:3', hidden: true, prefix: ' $ ', required: true },
    { entry: 'title', required: true },
  ];
  const columns = withTickColumn(gridColumns(tableWith({ title_label: '書名' }), viewWith({ field_layout })));
  // `hidden` in the layout does not remove the column from the grid, and the prefix arrives
  // without its surrounding spaces.
  expect(columns.at(-1)).toMatchObject({ label: '數量', affix: { prefix: '$' } });
  expect(requiredColumnOf(columns, 'title')).toEqual({ name: '書名', field: null });
  // Neither the tick and open columns, nor field 1, which is not marked as required, nor an
  // unknown id gives a required column.
  expect(['tick', 'open', '1', '404'].map((id) => requiredColumnOf(columns, id))).toEqual([
    null,
    null,
    null,
    null,
  ]);
});

// Field 2 is not shown, so the freeze falls back to field 1, the last shown column before it in
// the order. An unknown token freezes nothing.
test.each([
  ['field:2', 'open title 1'],
  ['field:3', 'open title 1 3'],
  ['field:404', ''],
])('with the freeze at %s, the columns "%s" are frozen', (freeze_point, frozen) => {
  const view = viewWith({ freeze_point });
  const columns = gridColumns(tableWith(), view);
  expect([...frozenColumnIds(columns, freezeAt(tableWith(), view, columns))].join(' ')).toBe(frozen);
});

test('frozen columns are placed side by side and take up at most half of the grid', () => {
  const columns = withTickColumn(gridColumns(tableWith(), viewWith()));
  const layout = frozenLayout(columns, ({ kind }) => (kind === 'title' ? 100 : 50), 'title')!;
  expect([...layout.offsets]).toEqual([
    ['tick', 0],
    ['open', 50],
    ['title', 100],
  ]);
  // The frozen width is 50 + 50 + 100 = 200. Half of 400 is exactly 200 and still fits, half of
  // 399 is 199.5 and does not, and a grid without a width never fits these columns.
  expect([400, 399, 0].map((width) => freezeFits(layout, width))).toEqual([true, false, false]);
  expect(frozenLayout(columns, () => 50, null)).toBeNull();

  // 標題 is hidden, and there is no column before it.
  const table = tableWith({ title_hidden: true });
  const view = viewWith({ freeze_point: 'title' });
  expect(freezeAt(table, view, gridColumns(table, view))).toBeNull();

  expect(freezeChange(columns, '3', true)).toEqual({ change: { freeze_point: 'field:3' } });
  // The open column has no token that could be saved as the freeze point. Turning the freeze off
  // needs no token, so it works from there too.
  expect(freezeChange(columns, 'open', true)).toBeNull();
  expect(freezeChange(columns, 'open', false)).toEqual({ change: { freeze_point: null } });
});

test('wraps one column without changing the others', () => {
  const view = viewWith({ wrapped_columns: ['field:1', 'field:2'] });
  const columns = gridColumns(tableWith(), view);
  expect([...wrappedColumnIds(view, columns)]).toEqual(['1']);
  // Field 2 stays in the change although it has no column in the grid. The request names only
  // field 1.
  expect(wrapChange(view, columns, '1', false)).toEqual({
    change: { wrapped_columns: ['field:2'] },
    request: { column_wrap: { column: 'field:1', on: false } },
  });
  expect(wrapChange(view, columns, 'open', true)).toBeNull();
  expect(columns.filter(offersWrap).map(({ id }) => id)).toEqual(['title', '1']);
});

test('a column shows its sort direction, and the older stored format is converted', () => {
  const columns = gridColumns(tableWith(), viewWith());
  const lines = [
    { key: '3', direction: 'desc' as const },
    { key: 'title', direction: null },
  ];
  // The title has a line without a direction, so it gets no entry in the map.
  expect([...columnDirectionsOf(lines, columns)]).toEqual([['3', 'desc']]);

  const pick = readRowOrder({ columnId: 'title', direction: 'desc' }, columns)!;
  expect(olderOrderAsLine(pick, columns)).toEqual({ key: 'title', direction: 'desc' });
  // In turn: a disabled field that has no column, a column that cannot be sorted, a missing
  // direction, and a value that is not a record.
  const unread = [
    { columnId: '2', direction: 'asc' },
    { columnId: 'open', direction: 'asc' },
    { columnId: '3' },
    null,
  ];
  expect(unread.map((raw) => readRowOrder(raw, columns))).toEqual([null, null, null, null]);
});
