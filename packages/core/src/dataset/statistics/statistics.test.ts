/*
 * Checks the statistics of a table view from the choice to the display: which groups a column
 * offers, what a choice changes in the view and sends as a request, and how results become text.
 * Field columns have the id '1' here, while views and figures hold them under 'field:1', so the
 * tests also cover the step between the two keys. Times are written as local times, so that the
 * expected texts do not depend on the time zone of the machine.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { customTableFieldShape } from '../../custom-table/field/custom-table-field';
import type { GridColumn } from '../columns/grid-column';
import type { ColumnStatistic } from './column-statistics';
import { lengthText } from './length-text';
import { offeredGroups } from './offered-statistics';
import { viewStatisticLine } from './statistic-line';
import { holdsAPick, statisticChange, statisticPicks } from './statistic-picks';
import { statisticText } from './statistic-text';

const columnOf = (type: string, settings: object = {}): GridColumn => ({
  id: '1',
  kind: 'field',
  label: type,
  field: v.parse(customTableFieldShape, { id: 1, type, ...settings }),
});

const TITLE: GridColumn = { id: 'title', kind: 'title', label: '標題', field: null };
const OPEN: GridColumn = { id: 'open', kind: 'open', label: '', field: null };

// A formula is treated by the type of its result, so a date formula gets the date group. If it is
// marked as broken, it offers nothing, and neither does a type that is not known, such as 'later'.
test.each<[GridColumn, string]>([
  [TITLE, '計數 百分比'],
  [OPEN, ''],
  [columnOf('number'), '計數 百分比 計算'],
  [columnOf('updated_at'), '計數 百分比 日期'],
  [columnOf('rollup'), ''],
  [columnOf('later'), ''],
  [columnOf('formula', { formula_result_type: 'date' }), '計數 百分比 日期'],
  [columnOf('formula', { formula_result_type: 'date', broken: 'formula_unfit' }), ''],
])('%j offers "%s"', (column, labels) => {
  expect(
    offeredGroups(column)
      .map(({ label }) => label)
      .join(' '),
  ).toBe(labels);
});

// 'field:9' belongs to none of the columns. It has to survive both changes, because the change
// replaces the whole map, while the request names only one column.
test('choosing a statistic changes only that column, and nothing if it is already set', () => {
  const columns = [OPEN, TITLE, columnOf('number')];
  const view = { id: 'v', column_statistics: { title: 'count_all', 'field:9': 'sum' } };
  expect(statisticChange(view, columns, '1', 'sum')).toEqual({
    change: { column_statistics: { ...view.column_statistics, 'field:1': 'sum' } },
    request: { column_statistic: { column: 'field:1', kind: 'sum' } },
  });
  expect(statisticChange(view, columns, 'title', null)?.change).toEqual({
    column_statistics: { 'field:9': 'sum' },
  });
  // Null means that there is nothing to save: the same statistic again, clearing a column that has
  // none, or a column that offers no statistics.
  expect(statisticChange(view, columns, 'title', 'count_all')).toBeNull();
  expect(statisticChange(view, columns, '1', null)).toBeNull();
  expect(statisticChange(view, columns, 'open', 'count_all')).toBeNull();
});

test('the line shows no result of another view, of another statistic or after a failed read', () => {
  const columns = [TITLE, columnOf('number')];
  const view = { id: 'v', column_statistics: { title: 'later', 'field:1': 'sum', 'field:9': 'sum' } };
  const read = { figures: { 'field:1': { kind: 'sum', value: 1234.5 } }, figuresViewId: 'v', failed: false };
  // The result is looked up by the column id '1', although the figures use 'field:1'.
  const textOf = (changed: object) =>
    viewStatisticLine(view, columns, { ...read, ...changed })?.get('1')?.text;
  // The title's unknown statistic 'later' and the entry of the absent column 'field:9' are left
  // out of the line.
  expect([...viewStatisticLine(view, columns, read)!]).toEqual([['1', { label: '總和', text: '1,234.5' }]]);
  expect([
    textOf({ failed: true }),
    textOf({ figuresViewId: 'w' }),
    textOf({ figures: { 'field:1': { kind: 'max', value: 9 } } }),
    textOf({ figures: {} }),
  ]).toEqual(['—', '—', '—', '—']);

  // With only an unknown statistic there is no line at all, which differs from a line that shows
  // '—'.
  const onlyLater = { id: 'v', column_statistics: { title: 'later' } };
  expect(viewStatisticLine(onlyLater, columns, read)).toBeNull();
  expect(holdsAPick(statisticPicks(onlyLater, columns))).toBe(false);
  expect(holdsAPick(statisticPicks(view, columns))).toBe(true);
});

/**
 * A text with a time but no offset is read as local time, so T00:00 is midnight on any machine.
 */
const date = (text: string) => new Date(text).toISOString();

// The prefix belongs to amounts, not to counts: a sum gets "$", the number of filled cells does
// not. Small averages keep three significant digits (0.00123), large ones two decimals. A datetime
// at local midnight is shown as a day alone.
test.each<[ColumnStatistic, unknown, string, GridColumn?]>([
  ['count_all', 12345, '12,345'],
  ['percent_filled', 1 / 3, '33.3%'],
  ['percent_empty', 1, '100%'],
  ['sum', 0.1 + 0.2, '$0.3', { ...columnOf('number'), affix: { prefix: '$', suffix: null } }],
  ['count_filled', 3, '3', { ...columnOf('number'), affix: { prefix: '$', suffix: null } }],
  ['average', 10 / 3, '3.33'],
  ['average', 0.00123456, '0.00123'],
  ['average', 1234567.891, '1,234,567.89'],
  ['max', null, '—'],
  ['earliest', date('2026-10-02T14:05'), '2026-10-02 14:05', columnOf('datetime')],
  ['latest', date('2026-10-02T00:00'), '2026-10-02', columnOf('datetime')],
  ['latest', date('2026-10-02T14:05'), '2026-10-02', columnOf('datetime', { datetime_mode: 'date' })],
  [
    'date_range',
    { from: date('2026-10-02T00:00'), to: date('2026-10-05T00:00') },
    '3 天',
    columnOf('datetime'),
  ],
  ['date_range', { from: 'yesterday', to: null }, '—', columnOf('datetime')],
])('the text for %s with the value %j is "%s"', (kind, value, text, column = columnOf('number')) => {
  expect(statisticText(kind, value, column)).toBe(text);
});

// The largest unit that fits is shown, rounded down. From 2024-03-01 10:00 to 2026-03-01 09:00 one
// hour is missing for the second year, so the result is 1 year with times, but 2 years by days
// alone. January 31 to February 28 counts as a full month, and a reversed span gives zero.
test.each([
  ['2026-01-31T10:00', '2026-02-28T10:00', '1 個月', '1 個月'],
  ['2024-03-01T10:00', '2026-03-01T09:00', '1 年', '2 年'],
  ['2026-03-01T10:00', '2026-03-02T22:00', '1 天', '1 天'],
  ['2026-03-01T10:00', '2026-03-01T10:59', '59 分鐘', '0 天'],
  ['2026-03-01T23:00', '2026-03-02T01:00', '2 小時', '1 天'],
  ['2026-03-02T10:00', '2026-03-01T10:00', '0 分鐘', '0 天'],
])('the time from %s to %s is %s, or %s for days without times', (from, to, timed, whole) => {
  const span = { from: date(from), to: date(to) };
  expect([lengthText(span, true), lengthText(span, false)]).toEqual([timed, whole]);
});
