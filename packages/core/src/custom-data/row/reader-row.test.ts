/*
 * Checks how a row is named and what its dialog shows or lets the person edit, with rows parsed by
 * the real shapes so that missing settings get their defaults.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { customTableShape } from '../../custom-table/table/custom-table';
import { customDataRowShape } from './custom-data-row';
import { makeDraftRow } from './draft-row';
import {
  editsCard,
  mayEditRow,
  readerRowOf,
  rowModalLayout,
  shownFieldValues,
  visibleFieldsOf,
} from './reader-row';
import { rowLabel } from './row-label';

const rowOf = (settings: object = {}) =>
  v.parse(customDataRowShape, {
    id: 'r',
    custom_table_id: 't',
    field_values: { 1: 'a', 2: 'b' },
    ...settings,
  });
const table = v.parse(customTableShape, {
  id: 't',
  name: '書',
  fields: [1, 2, 3].map((id) => ({ id, type: 'string' })),
});

// `trim` also strips the full-width space, so the first title counts as empty.
test.each<[object, string]>([
  [{ title: ' 　' }, '無標題'],
  [{ title: null }, '無標題'],
  [{ title: '早', shows_title: false }, '無標題'],
  [{ title: '早' }, '早'],
  [{ title: '早'.repeat(501) }, `${'早'.repeat(500)}…`],
])('a row with %j is called %s', (row, label) => expect(rowLabel(rowOf(row))).toBe(label));

test("a row's dialog shows the fields that the person may see, with the unsaved edits", () => {
  const view = {
    field_words: { content: 'view', 'field:1': 'edit', 'field:3': 'view' },
    option_words: undefined,
  };
  // A draft has no `field_access`, so the view's words apply; field 2, which they do not name,
  // stays hidden.
  const draft = readerRowOf(makeDraftRow('t', { id: 'lin', name: '林' }), view);
  const { layout, bodyShown } = rowModalLayout({ table, fieldLayout: null, row: draft });
  expect([layout.length, bodyShown]).toEqual([3, true]);
  expect([editsCard(draft, 'field:1'), editsCard(draft, 'content'), mayEditRow(draft)]).toEqual([
    true,
    false,
    true,
  ]);

  // The row's own access wins over the view's `edit` for field 1. The pending null still replaces
  // `a`, while the edit of hidden field 3 is left out.
  const own = readerRowOf(rowOf({ field_access: { 'field:1': 'view', 'field:2': 'view' } }), view);
  expect(mayEditRow(own)).toBe(false);
  expect(shownFieldValues(own, visibleFieldsOf(table, own), { 1: null, 3: 'c' })).toEqual({
    1: null,
    2: 'b',
  });

  // Without `field_access` everything could be edited, so `read_only` alone decides here.
  const offline = rowOf({ read_only: true });
  expect([mayEditRow(offline), editsCard(offline, 'title')]).toEqual([false, false]);
});
