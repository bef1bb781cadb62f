/*
 * Checks both ways of grouping media items: in a fixed order of places, and in the order of the
 * list itself.
 */
import { expect, test } from 'vitest';
import { groupsAsListed, mediaGroups } from './media-groups';

const row = (
  name: string,
  group?: 'private' | 'shared' | 'project',
  project?: [id: number, name: string],
) => ({
  name,
  access: { group, project: project ? { id: project[0], name: project[1] } : null },
});

test('items are grouped by place, projects with the same name stay separate, and site-wide items are left out', () => {
  const rows = [
    row('a', 'project', [2, '中庭']),
    row('b', 'project', [1, '中庭']),
    row('c', 'project'),
    row('d', 'private'),
    row('e'),
    row('f', 'shared'),
    row('g', 'project', [2, '中庭']),
  ];
  // `c` has no project and therefore joins `f` under 分享. Both projects are called 中庭, so their
  // keys decide, and `project:1` comes before `project:2`.
  expect(
    mediaGroups(rows).map(({ title, items }) => [title, items.map(({ name }) => name).join('')]),
  ).toEqual([
    ['私人', 'd'],
    ['分享', 'cf'],
    ['中庭', 'b'],
    ['中庭', 'ag'],
  ]);
});

test('the groups of a sorted list keep their order, and site-wide items have no title', () => {
  const rows = [row('a', 'project', [1, '中庭']), row('b', 'private'), row('c', 'private'), row('d')];
  // 中庭 stays before 私人 here, because nothing is sorted.
  expect(groupsAsListed(rows).map(({ title, items }) => [title, items.length])).toEqual([
    ['中庭', 1],
    ['私人', 2],
    ['', 1],
  ]);
});
