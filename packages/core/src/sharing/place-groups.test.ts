/*
 * Checks how rows are sorted into the groups of a sidebar and which keys the groups have. The
 * helpers reduce each group to its key followed by the ids of its rows, so one comparison covers
 * the order of the groups, their content and the order within them.
 */
import { expect, test } from 'vitest';
import { groupByPlace, placeGroupFoldKey, tableFoldPrefix } from './place-groups';

/**
 * Two projects share the name B, so their ids decide: `1` comes before `9`, and A comes before
 * both.
 */
const projects = [
  { id: '9', name: 'B' },
  { id: '2', name: 'A' },
  { id: '1', name: 'B' },
];
/**
 * The project name can stay empty, because rows are assigned by the project id alone.
 */
const row = (id: string, projectId: string | null, isMember: boolean, mine: boolean) => ({
  id,
  project: projectId === null ? null : { id: projectId, name: '' },
  reader_is_member: isMember,
  mine,
});
const grouped = (...rows: ReturnType<typeof row>[]) =>
  groupByPlace(rows, ({ mine }) => mine, projects).map((group) => [
    group.key,
    ...group.rows.map(({ id }) => id),
  ]);

test('projects are sorted by name and id, and 分享 is left out if it is empty', () => {
  expect(grouped()).toEqual([['project:2'], ['project:1'], ['project:9'], ['private']]);
});

test('every row is in exactly one group, and the rows keep their order', () => {
  expect(
    grouped(
      row('z', '1', true, false),
      row('a', '1', true, true),
      row('mine, in a project I left', '9', false, true),
      row('theirs', null, false, false),
      row('of an unlisted project', '5', true, true),
      row('mine', null, false, true),
    ),
  ).toEqual([
    ['project:2'],
    ['project:1', 'z', 'a'],
    ['project:9'],
    ['shared', 'mine, in a project I left', 'theirs', 'of an unlisted project'],
    ['private', 'mine'],
  ]);
});

test('the keys for collapsed groups have not changed, because they are stored on devices', () => {
  // The key is joined from `board:tables:`, `private` and `Collapsed`.
  expect(placeGroupFoldKey(tableFoldPrefix('board'), 'private')).toBe('board:tables:privateCollapsed');
});
