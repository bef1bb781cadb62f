/*
 * Covers the rules behind the permission list: which types the dropdown offers, how selected
 * permissions include one another, and when two rows or two lists count as equal. Rows are matched
 * by type and id together, and the list functions return new arrays, so the same sample rows can
 * be reused within a test.
 */
import { PERMISSION_OPTIONS, GRANTEE_KINDS, grantOf } from '@velmora/test-kit/permission-records';
import { expect, test } from 'vitest';
import { mayChangePermissions, sameGrantList, withGrant, withoutPerson } from './grant-list';
import { grantChoices, kindLabelOf } from './grantee-kinds';
import type { GranteeKind } from './permission-answer';
import { isLocked, mayDeselect, withPermissionSelected, withPermissionDeselected } from './permission-sets';

test('the dropdown lists the types of people first, then 所有用戶, then the others', () => {
  const labels = (kinds: GranteeKind[], findsByEmail: boolean) =>
    grantChoices(kinds, findsByEmail).map(({ label }) => label);
  expect(labels(GRANTEE_KINDS, true)).toEqual(['專案成員', '專案角色', '所有用戶', 'AI Agent', '工作流']);
  expect(labels(GRANTEE_KINDS, false)).toEqual(['專案成員', 'AI Agent', '專案角色', '工作流']);
  // `team` is listed under `role`, but `role` itself is missing here, so `team` keeps its own
  // option. It still counts as people through `under`, and so comes before 所有用戶.
  const unknown = [
    { value: 'robot', label: '機器人' },
    { value: 'team', label: '小組', under: 'role' },
  ];
  expect(labels(unknown, true)).toEqual(['小組', '所有用戶', '機器人']);
});

const WORDS = [{ value: 'manage', label: '權限控管', includes: ['edit'] }, ...PERMISSION_OPTIONS];

// Deselecting leaves what the permission directly included: `manage` falls back to `edit`, not to
// `view`. `toEqual` compares the order too, so `edit` must come before `delete`.
test.each([
  { held: ['edit'], word: 'edit', left: ['view'] },
  { held: ['view'], word: 'view', left: [] },
  { held: ['edit', 'delete'], word: 'edit', left: ['delete'] },
  { held: ['delete', 'manage'], word: 'manage', left: ['edit', 'delete'] },
  { held: ['manage'], word: 'manage', left: ['edit'] },
])('deselecting $word from $held leaves $left', ({ held, word, left }) => {
  expect(withPermissionDeselected(held, word, WORDS)).toEqual(left);
  // A permission may not be deselected if nothing would be left, as with `view` alone.
  expect(mayDeselect(word, held, WORDS)).toBe(left.length > 0);
});

test('a selected permission locks and replaces those that it includes', () => {
  // `manage` names only `edit`, yet `view` is locked too, because inclusion is followed through
  // `edit`. `manage` does not lock itself.
  expect(['manage', 'edit', 'delete', 'view'].filter((word) => isLocked(word, ['manage'], WORDS))).toEqual([
    'edit',
    'view',
  ]);
  expect(withPermissionSelected(['view', 'delete'], 'edit', WORDS)).toEqual(['edit', 'delete']);
});

test('two entries are the same if both their type and their id are equal', () => {
  const [person, role] = [grantOf('user', '7'), grantOf('role', '7')];
  expect(withGrant([person], role)).toEqual([person, role]);
  // The row is replaced where it stands, not moved to the end.
  expect(withGrant([person, role], { ...person, words: ['edit'] })).toEqual([
    { ...person, words: ['edit'] },
    role,
  ]);
  expect(withoutPerson([person, role], '7')).toEqual([role]);
  // A person may be changed even without candidates, but a role only if it is among them.
  expect([
    mayChangePermissions([], person),
    mayChangePermissions([person], role),
    mayChangePermissions([role], role),
  ]).toEqual([true, false, true]);
  expect([person, { ...person, member: true }, role].map((row) => kindLabelOf(GRANTEE_KINDS, row))).toEqual([
    '其他用戶',
    '專案成員',
    '專案角色',
  ]);
});

test('another order is no change, but another permission is', () => {
  const list = [grantOf('user', 'a', 'a', ['edit', 'delete']), grantOf('role', 'b')];
  expect(sameGrantList(list, [list[1]!, grantOf('user', 'a', 'a', ['delete', 'edit'])])).toBe(true);
  expect(sameGrantList(list, [list[0]!, grantOf('role', 'b', 'b', ['view', 'delete'])])).toBe(false);
  // The one row of the shorter list has its twin in the longer one, so only the lengths tell them
  // apart.
  expect(sameGrantList(list.slice(1), list)).toBe(false);
});
