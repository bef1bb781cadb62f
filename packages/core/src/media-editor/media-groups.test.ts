import { expect, test } from 'vitest';
import { groupHeadingBefore, mediaGroups } from './media-groups';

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
  expect(
    mediaGroups(rows).map(({ title, items }) => [title, items.map(({ name }) => name).join('')]),
  ).toEqual([
    ['私人', 'd'],
    ['分享', 'cf'],
    ['中庭', 'b'],
    ['中庭', 'ag'],
  ]);
});

test('there is a heading before the first item of each group, and none before site-wide items', () => {
  const rows = [row('a', 'private'), row('b', 'private'), row('c', 'project', [1, '中庭']), row('d')];
  expect([0, 1, 2, 3, 4].map((at) => groupHeadingBefore(rows, at))).toEqual([
    '私人',
    null,
    '中庭',
    null,
    null,
  ]);
});
