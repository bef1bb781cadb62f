/*
 * Feeds the same row to `followReach` in several snapshots and counts the renewals. The reach
 * stays fixed, as it would before a new Sync Token arrives.
 */
import { NO_REACH, type PageReach } from '@velmora/core/document/page-reach';
import type { TreeRow } from '@velmora/sync/document/sidebar-watch';
import { ME, snapshotOf, treeRow } from '@velmora/test-kit/document/page-records';
import { expect, test, vi } from 'vitest';
import { followReach } from './follow-reach';

const reach: PageReach = {
  ...NO_REACH,
  share_roots: [{ id: 'a', word: 'edit', can_delete: false }],
  trees: [{ root_id: 'a', group: 'shared', project_id: null }],
};
/**
 * By default, a colleague's page is its own Share Root, so only `a` is covered by the reach above.
 */
const theirs = (id: string, own: Partial<TreeRow> = {}) =>
  treeRow(id, { owner_id: 'other', share_root_id: id, ...own });

test.each([
  ['no renewal for a page that the person may open', theirs('a'), 0],
  ['no renewal for a new page of the person', treeRow('b'), 0],
  ['one renewal for a page that was just shared', theirs('b'), 1],
  ['one renewal for a child that got a Grant List of its own', theirs('b', { root_id: 'a' }), 1],
  ['one renewal for a tree that was moved to a project', theirs('a', { project_id: 'p' }), 1],
  ['one renewal for a tree that the person now owns', theirs('a', { owner_id: ME }), 1],
])('%s, even if several snapshots contain it', (_name, row, renewals) => {
  const renew = vi.fn();
  const check = followReach(ME, renew);
  // The first snapshot reports the difference. The second is ignored because it is not caught up,
  // and the last two contain only what is already known.
  for (const caughtUp of [true, false, true, true]) check(snapshotOf([row], { reach, caughtUp }));
  expect(renew).toHaveBeenCalledTimes(renewals);
});
