/*
 * Checks how a rename behaves when responses get lost and other titles arrive through the sync.
 * `openRename` sets up one page titled `Plan` with requests, timers and sync moved by hand, so
 * each test decides what the site answers and which title the tree shows before the next try.
 */
import { openHandTree } from '@velmora/test-kit/document/hand-tree';
import { treeRow } from '@velmora/test-kit/document/page-records';
import { handHttp } from '@velmora/test-kit/hand-http';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test } from 'vitest';
import { renameInTree } from './rename-in-tree';

async function openRename() {
  const { tree, sync } = await openHandTree([treeRow('a', { title: 'Plan' })]);
  const { http, requests: site } = handHttp();
  const timers = createHandTimers();
  http.timers = timers;
  // Only `Plan` counts as known here. Any other title in the tree ends the rename without a
  // further request.
  const known = ['Plan'];
  const rename = (title: string) =>
    renameInTree(http, tree, timers)('a', title, (each) => known.includes(each));
  return { rename, site, timers, sync: (title: string) => sync([treeRow('a', { title })]) };
}

test.each([
  ['a colleague has renamed the page since', '別的'],
  ['the site has done it', '計畫'],
])('a rename whose response was lost is not repeated if %s', async (_, titleNow) => {
  const { rename, site, timers, sync } = await openRename();
  const renamed = rename('計畫');
  await site.at(0).fail(new TypeError('Failed to fetch'));
  await timers.pass(1000);
  sync(titleNow);
  // The title came from the tree and not from a response, so there is no edit time.
  expect(await renamed).toEqual({ title: titleNow, editedAt: null });
  expect(site.calls).toHaveLength(1);
});

test('the next try after a long failure does not replace the title of a colleague', async () => {
  const { rename, site, sync } = await openRename();
  sync('別的');
  expect(await rename('計畫')).toMatchObject({ title: '別的' });
  expect(site.calls).toEqual([]);
});

test('a rename that never arrived is sent again', async () => {
  const { rename, site, timers } = await openRename();
  const renamed = rename('計畫');
  await site.at(0).fail(new TypeError('Failed to fetch'));
  // Each poll lets one more second pass, so the test does not depend on the exact pause before the
  // second try.
  const tries = () => timers.pass(1000).then(() => site.calls.length);
  await expect.poll(tries).toBe(2);
  await site.at(1).answer({ updated_at: 'now' });
  expect(await renamed).toEqual({ title: '計畫', editedAt: 'now' });
});
