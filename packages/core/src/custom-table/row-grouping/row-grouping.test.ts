/*
 * Checks the grouping of rows against one parsed table whose fields cover the cases that matter:
 * single and multiple options, a tick, people and a number. The tests follow a grouping from the
 * offered fields and the stored setting, through the token and name of a row's group, to the
 * groups that stay visible after hiding. The setting functions return new objects, so one `hidden`
 * setting can serve several checks.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import type { CustomTableField } from '../field/custom-table-field';
import { customTableShape } from '../table/custom-table';
import { EMPTY_GROUP_TOKEN, groupKeyOf, groupTokenOf, TICKED_KEY } from './group-token';
import { groupNameOf, groupTokenOfRow } from './row-group';
import {
  dropGoneHidden,
  groupFieldOffersOf,
  groupingOf,
  NO_GROUPING,
  shownGroupsOf,
  toggleHidden,
  withGroupField,
} from './row-grouping';

const options = [
  { id: 'none', name: '無' },
  { id: 'new', name: '新' },
];
const table = v.parse(customTableShape, {
  id: 't',
  name: '書',
  fields: [
    { id: 1, name: '狀態', type: 'select', options, option_colors: { new: 'green' }, sort_order: 1 },
    { id: 2, name: '已付', type: 'checkbox', sort_order: 2 },
    { id: 3, name: '負責', type: 'user', is_multiple: true, sort_order: 3 },
    { id: 4, name: '標籤', type: 'select', options, is_multiple: true, sort_order: 4 },
    { id: 5, name: '數量', type: 'number', sort_order: 5 },
  ],
});
const [status, paid, owner] = table.fields as [CustomTableField, CustomTableField, CustomTableField];

test('offers fields that put each row in one group, and drops a stored grouping that is no longer offered', () => {
  const offers = groupFieldOffersOf(table);
  // 標籤 is left out because several options have no first one, and 數量 because numbers have no group
  // kind. 負責 also holds several values but stays, since its first person counts.
  expect(offers.map(({ label }) => label)).toEqual(['狀態', '已付', '負責']);
  // Each unusable part falls back on its own: 'down' becomes 'asc', 1 is not `true`, the number 2
  // is filtered out and 'x' is no list.
  expect(
    groupingOf({ field: '1', order: 'down', hideEmpty: 1, hidden: ['a', 2], folded: 'x' }, offers),
  ).toEqual({
    field: '1',
    order: 'asc',
    hideEmpty: false,
    hidden: ['a'],
    folded: [],
  });
  // `toBe` holds because the shared frozen constant itself is returned.
  expect(groupingOf({ field: '5' }, offers)).toBe(NO_GROUPING);
});

// An option that is gone and the text 'true' both count as unset, so such rows join the empty
// group.
test.each<[CustomTableField, unknown, string | null, string]>([
  [status, 'new', 'new', '新'],
  [status, 'none', 'none', '無'],
  [status, 'gone', null, '未填'],
  [paid, true, TICKED_KEY, '已勾選'],
  [paid, 'true', null, '未勾選'],
  [owner, [{ id: 'lin', name: '林' }, 'chen'], 'lin', '（未知）'],
  [owner, [], null, '未填'],
])('grouped by %j, a row with %j is in the right group', (field, value, key, name) => {
  const token = groupTokenOfRow({ field_values: { [field.id]: value } }, field);
  expect(groupKeyOf(token)).toBe(key);
  expect(token === EMPTY_GROUP_TOKEN).toBe(key === null);
  // Only the key is passed, so the name 林 in the row's value is not available here and the person
  // is shown as unknown.
  const naming = groupNameOf(field, { key });
  expect(naming.kind === 'person' ? naming.name : naming.words).toBe(name);
});

test('groups can be hidden because they are empty, or by the person until another field is chosen', () => {
  const [fresh, gone] = [groupTokenOf('new'), groupTokenOf('gone')];
  const hidden = toggleHidden(toggleHidden({ ...NO_GROUPING, field: '1', hideEmpty: true }, fresh), gone);
  // Each count equals its index, so `fresh` is the only group without rows.
  const groups = [fresh, groupTokenOf('none'), EMPTY_GROUP_TOKEN].map((token, count) => ({
    token,
    count,
    rows: [],
  }));
  // Toggling `fresh` again shows it, yet `hideEmpty` still removes it for its count of 0.
  expect(shownGroupsOf(groups, toggleHidden(hidden, fresh)).map(({ count }) => count)).toEqual([1, 2]);
  // Here the hidden token alone removes `fresh`.
  expect(shownGroupsOf(groups, { ...hidden, hideEmpty: false }).map(({ count }) => count)).toEqual([1, 2]);
  expect(dropGoneHidden(hidden, status).hidden).toEqual([fresh]);
  // `hideEmpty` survives the change because it does not depend on the field, while the order and
  // the tokens start afresh.
  expect(withGroupField({ ...hidden, order: 'desc' }, '2')).toEqual({
    ...NO_GROUPING,
    field: '2',
    hideEmpty: true,
  });
});
