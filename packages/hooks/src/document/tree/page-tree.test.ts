/*
 * Tests the page tree from the rows of a snapshot to the writes that change it. The first tests
 * check how rows and permissions become lists, and how the store treats patches, unchanged data,
 * and its start and stop. The later ones send writes through `openWrites`, where the test answers
 * each request and delivers each snapshot itself, because a write usually ends only when the tree
 * shows its result. The last test uses a site with tables of its own to check the order of two
 * moves.
 */
import { movePageEndpoint } from '@velmora/core/document/page-endpoints';
import { createPage } from '@velmora/core/document/page-requests';
import { HttpError } from '@velmora/core/http/http-client';
import { openHandTree } from '@velmora/test-kit/document/hand-tree';
import { ME, snapshotOf, treeRow } from '@velmora/test-kit/document/page-records';
import { handCalls } from '@velmora/test-kit/hand-calls';
import { handHttp } from '@velmora/test-kit/hand-http';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, test, vi } from 'vitest';
import { createPageMoveStore } from '../move/page-move-store';
import { createPageTreeStore } from './page-tree-store';
import { createPageTreeWrites } from './page-tree-writes';
import { sidebarListsOf } from './sidebar-lists';

/** Longer than the first pause after a lost response. */
const RETRY_WAIT_MS = 5000;

const ids = (rows: readonly { id: string }[]) => rows.map(({ id }) => id);

test("the person's permissions decide which rows are listed, where, and what can be done with them", () => {
  const theirs = { owner_id: 'chen', user_id: 'chen', share_root_id: 'open' };
  // `closed` has a Share Root outside the reach, so it must not be listed. The project ids `stale`
  // and `foreign` must not show either, since the project is taken from the reach.
  const rows = [
    treeRow('mine', { settings: '{"locked":1}' }),
    treeRow('open', { ...theirs, project_id: 'stale' }),
    treeRow('seen', { ...theirs, share_root_id: 'seen', project_id: 'foreign' }),
    treeRow('closed', { ...theirs, share_root_id: 'closed' }),
    treeRow('old', { archived_at: '2026-01-01' }),
    treeRow('new', { archived_at: '2026-02-01' }),
    treeRow('binned', { archived_at: '2026-01-01', deleted_at: '2026-03-01' }),
    treeRow('their-binned', { ...theirs, deleted_at: '2026-03-01' }),
  ];
  const lists = sidebarListsOf(
    snapshotOf(rows, {
      favoritePageIds: ['open'],
      reach: {
        share_roots: [
          { id: 'open', word: 'edit', can_delete: true },
          { id: 'seen', word: 'view', can_delete: false },
        ],
        trees: [{ root_id: 'open', group: 'project', project_id: 'p' }],
        projects: [{ id: 'p', name: '產品' }],
        people: [{ id: 'chen', name: '陳' }],
      },
    }),
    ME,
  );
  // The match also checks the length of the list, so an additional row such as `closed` would fail
  // here.
  expect(lists.pages).toMatchObject([
    { id: 'mine', group: 'private', my_role: 'owner', locked: true, root_id: 'mine', share_root_id: 'mine' },
    { project: { name: '產品' }, my_role: 'edit', can_delete: true, can_trash: false, is_favorite: true },
    { group: 'shared', my_role: 'view', can_delete: false, permissions: null, creator_name: '陳' },
  ]);
  // The page archived last comes first. `binned` is archived and deleted, and is only in the
  // trash. The deleted page of the colleague is in neither list.
  expect([ids(lists.archived), ids(lists.trash)]).toEqual([['new', 'old'], ['binned']]);
});

test('a patch lasts until the next snapshot, and none is applied after the stop', async () => {
  const { tree, sync } = await openHandTree([treeRow('a')]);
  const { pages, patchRow, stop } = tree.getState();
  patchRow('other', { title: '新' });
  // A patch for an unknown page must not even replace the array, as that would notify subscribers
  // for nothing.
  expect(tree.getState().pages).toBe(pages);
  patchRow('a', { title: '新' });
  expect(tree.getState().pages[0]?.title).toBe('新');
  sync([treeRow('a')]);
  stop();
  // If this empty snapshot were still applied, there would be no first page and the title below
  // would be undefined.
  sync([]);
  expect(tree.getState().pages[0]?.title).toBe('a');
});

test('a snapshot gives new objects only for what has changed', async () => {
  // Both functions build new objects on each call, so an object can only stay the same if the
  // store compares the data and keeps the old one.
  const rows = () => [treeRow('a'), treeRow('b'), treeRow('old', { archived_at: '2026-01-01' })];
  const reach = () => ({ share_roots: [], trees: [], people: [], projects: [{ id: 'p', name: '產品' }] });
  const { tree, sync } = await openHandTree(rows(), { reach: reach() });
  const lists = ['pages', 'archived', 'archivedPages', 'trash', 'projects'] as const;
  const before = tree.getState();
  sync(rows(), { reach: reach() });
  expect(lists.filter((list) => tree.getState()[list] !== before[list])).toEqual([]);
  sync([treeRow('a', { updated_at: '2026-02-01' }), ...rows().slice(1)], { reach: reach() });
  // Only `a` has a new time, so `b` must still be the object from before.
  expect(tree.getState().pages.map((page, at) => page === before.pages[at])).toEqual([false, true]);

  // What a page shows also depends on the favorites and the permissions.
  sync(rows(), { reach: reach(), favoritePageIds: ['b'] });
  expect(tree.getState().pages.map((page) => page.is_favorite)).toEqual([false, true]);
  const trees = [{ root_id: 'b', group: 'project' as const, project_id: 'p' }];
  // The row of `b` is the same as before. Its project comes only from the tree entry in the reach.
  sync(rows(), { reach: { ...reach(), trees } });
  expect(tree.getState().pages.map((page) => page.project?.name)).toEqual([undefined, '產品']);
});

test('an empty list only counts as read if the sync is complete', async () => {
  // No rows and an incomplete sync: the pages of a new computer may still be on their way.
  const { tree, sync } = await openHandTree([], { caughtUp: false });
  expect(tree.getState().isRead).toBe(false);
  sync([]);
  expect(tree.getState().isRead).toBe(true);
});

test.each(['fails', 'is stopped'])(
  'the start ends without watching the database if opening it %s',
  async (how) => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    const store = { open: handCalls<[string], void>(), watchSidebar: vi.fn(), renewAccess: vi.fn() };
    const { start, stop } = createPageTreeStore({ store, meId: ME }).getState();
    const started = start();
    // A second call gets the same promise and does not open the database again.
    expect(start()).toBe(started);
    // The stop comes while the database is still opening. It ends the start at once, and the later
    // answer must not begin a watch.
    if (how === 'is stopped') stop();
    await (how === 'fails' ? store.open.at(0).fail() : store.open.at(0).answer());
    await started;
    expect(store.watchSidebar).not.toHaveBeenCalled();
    // A stop is no failure, so only the failed opening is logged.
    expect(warn).toHaveBeenCalledTimes(how === 'fails' ? 1 : 0);
    warn.mockRestore();
  },
);

async function openWrites() {
  const { tree, sync } = await openHandTree([treeRow('a'), treeRow('old', { archived_at: '2026-01-01' })]);
  const { http, requests: site } = handHttp();
  const timers = createHandTimers();
  http.timers = timers;
  // This renewal never ends, so a move that waited for it would hang.
  const store = { renewAccess: vi.fn(() => new Promise<void>(() => {})) };
  const warn = vi.fn();
  const sent = () => site.calls.map(({ args }) => `${args[1]?.method} ${args[0].split('/pages')[1]}`);
  return {
    writes: createPageTreeWrites({ http, tree, store, meId: ME, warn, timers }),
    warn,
    sync,
    site,
    sent,
    timers,
    store,
  };
}

test('a restore is only sent when the tree shows the delete before it', async () => {
  const { writes, sync, site, sent, timers } = await openWrites();
  // Both writes are called at once. The restore has to queue behind the delete because they
  // concern the same page.
  const both = Promise.all([writes.remove('a'), writes.restore('a')]);
  await site.at(0).answer(null);
  // The site has confirmed the delete, but the row is still in the tree, so the restore must not
  // be sent yet.
  expect(sent()).toEqual(['DELETE /a']);
  sync([]);
  await timers.pass(0);
  expect(sent()).toEqual(['DELETE /a', 'POST /a/restore']);
  await site.at(1).answer(null);
  // The restore ends only when the row is back. Without this snapshot, `both` would stay open,
  // since no more time passes here.
  sync([treeRow('a')]);
  await both;
});

test('a refused delete rejects and does not block the next write', async () => {
  const { writes, site } = await openWrites();
  const outcomes = Promise.allSettled([writes.remove('a'), writes.restore('a')]);
  await site.at(0).fail(new HttpError(403, ''));
  // The refused delete left `a` in the tree, so the restore is fulfilled without another snapshot.
  await site.at(1).answer(null);
  expect((await outcomes).map(({ status }) => status)).toEqual(['rejected', 'fulfilled']);
});

test('a page whose creation got no response is found when the sync brings it, but not one of another window', async () => {
  const { writes, site, sync, timers } = await openWrites();
  const created = writes.create('a');
  await site.at(0).answer(null);
  await site.at(1).fail(new TypeError('Failed to fetch'));
  await timers.pass(RETRY_WAIT_MS);
  await site.at(2).answer(null);
  // Neither additional page may be taken for the created one: `other window` has the right parent
  // but already a title, and `elsewhere` has no title but another parent.
  const others = [
    treeRow('a'),
    treeRow('other window', { parent_id: 'a' }),
    treeRow('elsewhere', { title: '' }),
  ];
  // These rows arrive alone first, so a search that accepted one of them would end here with the
  // wrong id.
  sync(others);
  sync([...others, treeRow('b', { parent_id: 'a', title: '' })]);
  expect((await created).id).toBe('b');
  // The page was found in the tree, so the request to create it was not sent a second time.
  expect(site.calls.filter(({ args }) => args[1]?.method === 'POST')).toHaveLength(1);
});

test('a move renews the permissions, and ends when the row has its new parent', async () => {
  const { writes, site, sync, store } = await openWrites();
  const moved = writes.move('a', 'f', 0);
  await site.at(0).answer(null);
  // The renewal starts as soon as the site has answered, before the row has its new parent. The
  // rows that the sync brings may depend on it.
  expect(store.renewAccess).toHaveBeenCalledOnce();
  sync([treeRow('a', { parent_id: 'f' })]);
  await moved;
});

test('a toast names the page that may not have been moved because the connection was lost for long, but not a refused move', async () => {
  const { writes, site, timers, warn } = await openWrites();
  let isOver = false;
  const moved = writes.move('a', 'f', 0).catch(() => (isOver = true));
  // Fails each try and lets a minute pass until the write gives up. In a round without a new
  // request, there is nothing to fail, hence the `?.`.
  for (let tries = 0; !isOver; tries++) {
    await site.calls[tries]?.fail(new TypeError('Failed to fetch'));
    await timers.pass(60_000);
  }
  await moved;
  expect(warn.mock.calls).toEqual([['連線中斷，不確定有沒有移動「a」。']]);
  const refused = writes.forceDelete('old').catch(() => {});
  await site.at(-1).fail(new HttpError(403, ''));
  await refused;
  // The count is still one from the lost move. A refusal is an answer, so it only rejects.
  expect(warn).toHaveBeenCalledOnce();
});

test('a page that was dragged while the connection was lost, and then moved with 移動文件, stays where it was moved last', async () => {
  const { site, http } = await openSite({ as: 'lin' });
  // No response is lost while these pages are created, so the search for a lost page can simply
  // return null.
  const [page, first, last] = await Promise.all(
    [0, 1, 2].map(async () => (await createPage(http, async () => null)).id),
  );
  const { tree } = await openHandTree([treeRow(page!)]);
  const store = { renewAccess: async () => {} };
  const timers = createHandTimers();
  const writes = createPageTreeWrites({ http, tree, store, meId: 'lin', warn() {}, timers });
  const dialog = createPageMoveStore({
    http,
    pageId: page!,
    rowParentId: () => null,
    dialogOpen: () => true,
    flash() {},
    sayFailure() {},
    closeDialog() {},
    onMoved() {},
  });

  let tries = 0;
  // Disturbs every request from here on and counts them, until `bringBack` is called.
  const bringBack = site.disturb({ picks: () => ++tries > 0, cut: true });
  // Not awaited: the tree gets no further snapshot and the hand timers are never moved, so the
  // wait for the new parent would not end.
  void writes.move(page!, first!, 0);
  // The drag must still be repeating its request when the dialog sends its own move. Otherwise the
  // two would not compete.
  await expect.poll(() => tries).toBeGreaterThan(3);
  bringBack();
  await dialog.getState().movePageTo(last!);
  // Waits until both moves have succeeded. A check made earlier could pass although the repeated
  // drag arrives afterwards and puts the page below `first`.
  await expect
    .poll(() => site.askedFor(movePageEndpoint).filter(({ status }) => status < 300))
    .toHaveLength(2);
  expect(site.tables.document_pages.get(page!)!.parent_id).toBe(last);
});
