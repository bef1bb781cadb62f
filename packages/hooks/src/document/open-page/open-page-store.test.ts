/*
 * Tests how the open page and the address follow each other, using a tree whose rows are synced by
 * hand and timers that are advanced by hand. Each store test opens a tree, passes a first address
 * to the store, then changes rows, address or time and checks the state and the addresses written.
 * The table at the end checks separately which screen the main area chooses for a given state.
 */
import { closeWithPage } from '@velmora/core/web/leave/dialogs-of-page';
import { earlyIds } from '@velmora/core/http/early-ids';
import type { TreeRow } from '@velmora/sync/document/sidebar-watch';
import { openHandTree } from '@velmora/test-kit/document/hand-tree';
import { pageRow, treeRow } from '@velmora/test-kit/document/page-records';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test } from 'vitest';
import { SYNC_WAIT_MS } from '../tree/when-synced';
import { createOpenPageStore } from './open-page-store';
import { pageScreenOf } from './page-screen';

async function open(rows: TreeRow[], caughtUp = true) {
  const { tree, sync } = await openHandTree(rows, { caughtUp });
  const timers = createHandTimers();
  const written: string[] = [];
  const { getState: now } = createOpenPageStore({
    tree,
    timers,
    // Keeps the kind of history entry with the path, so that a test can tell a corrected address
    // from a new step in the history.
    writeAddress: (path, { replace }) => void written.push(`${replace ? 'replace' : 'push'} ${path}`),
  });
  return { now, sync, timers, written, tree };
}

test('an id in the address is replaced by the Custom Link, and Back and Forward do not change the address', async () => {
  const { now, written } = await open([treeRow('a', { slug: '手冊' }), treeRow('b')]);
  // Ignored, because the store has not been given its first address yet.
  now().followAddress('/document/b');
  expect(now().selectedId).toBeNull();
  now().openAddressed('/document/a', null);
  expect(now().openByPart('b')).toBe(true);
  expect(now().openByPart('none')).toBe(false);
  // This is what Back does. The store selects the page but writes nothing, as the address is
  // already right; a write here would add a third entry to the list below.
  now().followAddress(`/document/${encodeURIComponent('手冊')}`);
  now().followAddress('/settings');
  expect(now().selectedId).toBe('a');
  now().followAddress('/document');
  expect(now()).toMatchObject({ selectedId: null, addressNamesNoPage: false });
  // After stop, even a direct select neither changes the page nor writes an address.
  now().stop();
  now().select('a');
  expect(written).toEqual(['replace /document/手冊', 'push /document/b']);
});

test('the address follows the Custom Link of the open page, also if another window changes it', async () => {
  const { now, sync, written } = await open([treeRow('a', { slug: '手冊' })]);
  now().openAddressed('/document/手冊', null);
  // The row is found by its id although the address still has the former link. The changed slug
  // then makes the store replace the address, with the id once the slug is null.
  for (const slug of ['指南', null]) sync([treeRow('a', { slug })]);
  expect(written.slice(1)).toEqual(['replace /document/指南', 'replace /document/a']);
  expect(now().selectedId).toBe('a');
});

test('a page that a colleague deletes stays while a dialog is open over it', async () => {
  const { now, sync } = await open([treeRow('a'), treeRow('b')]);
  now().openAddressed('/document/a', null);
  // Registers an open dialog. While there is one, the store keeps the selected row and puts off
  // the decision that the page is missing.
  const closeDialog = closeWithPage(() => {});
  sync([treeRow('b')]);
  expect(now()).toMatchObject({ selectedPage: { id: 'a' }, addressNamesNoPage: false });
  closeDialog();
  // Polled, because the store may learn of the closed dialog after closeDialog has returned.
  await expect.poll(now).toMatchObject({ selectedPage: null, addressNamesNoPage: true });
});

test('Back to a new page that the site is still creating waits for it and opens it', async () => {
  const early = earlyIds.take();
  let answer = (_id: string) => {};
  const created = earlyIds.create(early, () => new Promise((resolve) => (answer = resolve)));
  const { now, sync, timers, written } = await open([]);
  now().openAddressed(`/document/${early}`, null);
  // Three times the normal wait: an id whose creation is still unanswered must not run out of
  // time.
  await timers.pass(3 * SYNC_WAIT_MS);
  expect(now()).toMatchObject({ selectedId: null, addressNamesNoPage: false });

  answer('made');
  await created;
  // The address still contains the early id. It now resolves to "made", so the waiting store finds
  // the row and replaces the address.
  sync([treeRow('made')]);
  expect(now().selectedId).toBe('made');
  expect(written).toEqual(['replace /document/made']);
});

test('an unknown page is first waited for, then shown as not found, and still opens if its row comes late', async () => {
  const { now, sync, timers, written } = await open([]);
  now().openAddressed('/document/a', null);
  await timers.pass(SYNC_WAIT_MS - 1);
  // A change of other rows in the last millisecond must not restart the wait, or the single
  // millisecond passed below would not end it.
  sync([treeRow('other')]);
  expect(now()).toMatchObject({ waitingPart: 'a', addressNamesNoPage: false });
  await timers.pass(1);
  // Another sync without the page does not start a new wait either.
  sync([]);
  expect(now()).toMatchObject({ waitingPart: null, addressNamesNoPage: true });
  sync([treeRow('a')]);
  expect(now()).toMatchObject({ selectedId: 'a', addressNamesNoPage: false });
  expect(written).toEqual(['replace /document/a']);
});

test('no page counts as missing before the sync is complete, and an invalid address causes no error', async () => {
  const { now, tree, timers } = await open([], false);
  // %E0 is an incomplete UTF-8 sequence, on which decodeURIComponent throws.
  now().openAddressed('/document/%E0', null);
  await timers.pass(SYNC_WAIT_MS);
  expect(now().addressNamesNoPage).toBe(false);
  // No row changes here. The change of caughtUp alone must make the store decide again.
  tree.setState({ caughtUp: true });
  expect(now().addressNamesNoPage).toBe(true);
});

test('the page that the site sent with the address is selected before its row has synced, but only at the start', async () => {
  const { now, sync, written } = await open([treeRow('b')]);
  now().openAddressed('/document/link', { id: 'a', path: '/document/link' });
  // The id is known from the site, but there is no row yet, so selectedId and selectedPage differ
  // for a while.
  expect(now()).toMatchObject({ selectedId: 'a', selectedPage: null, waitingPart: 'link' });
  sync([treeRow('a'), treeRow('b')]);
  expect(now()).toMatchObject({ selectedPage: { id: 'a' }, waitingPart: null, addressNamesNoPage: false });
  expect(written).toEqual([]);
  // The address and the page from the site disagree on purpose. From the second call on, the
  // address decides.
  now().openAddressed('/document/b', { id: 'a', path: '/document/b' });
  expect(now().selectedId).toBe('b');
});

test('a new page never counts as missing, however late its row syncs', async () => {
  const { now, sync, timers } = await open([treeRow('a')]);
  now().openAddressed('/document/a', null);
  // An id selected here without a row in the tree is taken for a page just created, so the end of
  // the wait does not make it missing.
  now().select('new');
  await timers.pass(SYNC_WAIT_MS * 2);
  expect(now()).toMatchObject({ selectedId: 'new', waitingPart: 'new', addressNamesNoPage: false });
  sync([treeRow('a'), treeRow('new')]);
  expect(now()).toMatchObject({ selectedPage: { id: 'new' }, waitingPart: null });
  // Once its row has synced, the page is treated like the others, and losing the row counts as
  // missing.
  sync([treeRow('a')]);
  expect(now().addressNamesNoPage).toBe(true);
});

test('an archived page can be opened from the sidebar and by its address', async () => {
  const { now, written } = await open([treeRow('a', { slug: 'old', archived_at: '2026-01-01' })]);
  now().openAddressed('/document/old', null);
  expect(now().selectedPage).toMatchObject({ id: 'a', archived: true });
  now().select(null);
  now().select('a');
  expect(now().selectedPage?.id).toBe('a');
  expect(written).toEqual(['replace /document/old', 'push /document', 'push /document/old']);
});

test('the open row keeps its object while others change, and a deleted one is not found', async () => {
  const { now, sync } = await open([treeRow('a')]);
  now().openAddressed('/document/a', null);
  const row = now().selectedPage;
  sync([treeRow('a'), treeRow('b')]);
  // Compares identity, not content: a new object with equal fields would fail.
  expect(now().selectedPage).toBe(row);
  sync([treeRow('a', { deleted_at: '2026-01-01' })]);
  expect(now()).toMatchObject({ selectedPage: null, addressNamesNoPage: true });
});

// Each row gives the fields that differ from an empty state. The key 0 must count as a mounted
// editor, so a check for truthiness would be wrong, and "not-on-device" wins over a missing page.
test.each([
  ['page', { selectedPage: pageRow('a'), editorKey: 0 }],
  ['waiting', { selectedPage: pageRow('a') }],
  ['waiting', { openPageWaits: true }],
  ['not-on-device', { openState: 'not-on-device', addressNamesNoPage: true }],
  ['not-found', { addressNamesNoPage: true }],
  ['none', {}],
])('the main area shows %s', (screen, own) => {
  const nothing = { selectedPage: null, editorKey: null, openState: null };
  const flags = { addressNamesNoPage: false, openPageWaits: false };
  expect(pageScreenOf({ ...nothing, ...flags, bodies: {}, drawing: {}, ...own }).screen).toBe(screen);
});
