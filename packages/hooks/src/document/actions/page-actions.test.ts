/*
 * Checks the page actions against answers that come late, fail, or cross with the sync. `open`
 * builds a store whose requests, marks, timers and sync are driven by hand; a test presses an
 * action, lets the work that is due run with `pass(0)`, and then answers the requests by index.
 * The indexes follow the order of sending, so an extra request inside an action shifts the ones
 * after it.
 */
import { deletePage } from '@velmora/core/document/page-requests';
import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import { HttpError } from '@velmora/core/http/http-client';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { KeptMarkLimitReached } from '@velmora/sync/document/kept-pages-of';
import { openHandTree } from '@velmora/test-kit/document/hand-tree';
import { treeRow } from '@velmora/test-kit/document/page-records';
import { handCalls } from '@velmora/test-kit/hand-calls';
import { handHttp } from '@velmora/test-kit/hand-http';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { SYNC_WAIT_MS } from '../tree/when-synced';
import { createPageActionsStore } from './page-actions-store';
import { pageMenuHandlers } from './page-menu-handlers';
import { createPageNotice, LONG_TOAST_MS, TOAST_MS } from './page-notice';

/**
 * Without `flush` the actions have nothing to wait for. `holdsUnsent` is not passed either, so no
 * test here sees changes reported as unsent.
 */
async function open(flush?: () => Promise<void>) {
  const logged = vi.spyOn(console, 'warn').mockImplementation(() => {});
  onTestFinished(() => logged.mockRestore());
  const { tree, sync } = await openHandTree([treeRow('p')]);
  const { http, requests } = handHttp();
  const timers = createHandTimers();
  const notice = createPageNotice(timers).getState;
  const marks = { isMarked: handCalls<[string], boolean>(), setMarked: handCalls<[string, boolean], void>() };
  const followUps = {
    beforeDuplicate: vi.fn(),
    onDuplicated: vi.fn(async () => {}),
    onArchived: vi.fn(),
    onDeleted: vi.fn(async (mayDelete?: () => Promise<boolean>) => {
      // The delete request goes out only once `mayDelete` resolves to true, so counting requests
      // shows whether the action waited for the last changes.
      if (await mayDelete?.()) await deletePage(http, 'p');
    }),
  };
  // Reads the tree again at each call, so that a test sees the row as it was patched last.
  const row = (): SidebarPageRow => tree.getState().pages[0]!;
  const notify = notice().flash;
  const store = createPageActionsStore({
    http,
    page: row(),
    notify,
    tree,
    marks,
    flush,
    followUps: () => followUps,
    timers,
  });
  const said = () => notice().notice;
  return {
    store,
    actions: store.getState,
    requests,
    marks,
    followUps,
    row,
    said,
    notify,
    sync,
    pass: timers.pass,
  };
}

describe('寬版模式', () => {
  // A save answers in UTC with milliseconds, while a synced row carries no zone and whole seconds.
  // 08:00:05.400Z and 16:00:05.000000 are the same second, eight hours apart, so within that
  // second the two times cannot tell which value is newer.
  const savedAt = (second: number) => ({ updated_at: `2026-07-01T08:00:0${second}.400Z` });
  const synced = (wideMode: boolean, second: number) => ({
    wideMode,
    smallText: false,
    updatedAt: `2026-07-01T16:00:0${second}.000000`,
  });

  test.each([
    ['the later save fails', true],
    ['both fail', false],
  ])('shows the value of the site in the end when %s', async (_name, isFirstSaved) => {
    const { actions, requests, row } = await open();
    void actions().toggleWideMode();
    expect({ wideMode: actions().wideMode, wide_mode: row().wide_mode }).toEqual({
      wideMode: true,
      wide_mode: true,
    });
    void actions().toggleWideMode();
    // If the first save was answered, the site holds true, and the failure of the second must
    // bring true back to the switch and the row. If both fail, the site still has the false from
    // the start.
    if (isFirstSaved) await requests.at(0).answer(savedAt(1));
    for (const request of requests.calls) await request.fail(new HttpError(500, ''));
    expect({ wideMode: actions().wideMode, wide_mode: row().wide_mode }).toEqual({
      wideMode: isFirstSaved,
      wide_mode: isFirstSaved,
    });
  });

  test('a failed save is reported and reverts the row', async () => {
    const { actions, requests, row, said } = await open();
    void actions().toggleWideMode();
    await requests.at(0).fail(new HttpError(500, ''));
    expect({ said: said(), wideMode: actions().wideMode, wide_mode: row().wide_mode }).toEqual({
      said: '無法變更寬版模式',
      wideMode: false,
      wide_mode: false,
    });
  });

  // The save sets true and is answered at second 5. A row of second 4 is older and changes
  // nothing, one of second 6 wins at once, and one of second 5 has to wait for `SYNC_WAIT_MS`
  // before its false is shown. A second row with true, also of second 5, confirms the save and
  // keeps true.
  test.each([
    ['an older row is ignored', [synced(false, 4)], true, true],
    ['a later row wins', [synced(false, 6)], false, false],
    ['a row of the same second wins after the wait', [synced(false, 5)], true, false],
    ["the save's own row ends that wait", [synced(false, 5), synced(true, 5)], true, true],
  ])('%s, before or after the response', async (_name, rows, atOnce, afterWait) => {
    // The sync and the response travel separately, so each case must end the same in both orders.
    for (const rowsComeFirst of [true, false]) {
      const { actions, requests, pass } = await open();
      void actions().toggleWideMode();
      if (rowsComeFirst) rows.forEach(actions().followRow);
      // Even a newer row that came first must not change the switch while the save is still open.
      expect(actions().wideMode).toBe(true);
      await requests.at(0).answer(savedAt(5));
      if (!rowsComeFirst) rows.forEach(actions().followRow);
      expect(actions().wideMode).toBe(atOnce);
      await pass(SYNC_WAIT_MS);
      expect(actions().wideMode).toBe(afterWait);
    }
  });
});

test('離線可用: a change by the person replaces the result of the first read, and a refused one is reverted', async () => {
  const { actions, marks, said, pass } = await open();
  void actions().toggleKeptOffline();
  // The read began before the press and answers false. Taking it over would undo the true that the
  // person has just chosen.
  await marks.isMarked.at(0).answer(false);
  expect(actions().keptOffline).toBe(true);
  await marks.setMarked.at(0).fail(new KeptMarkLimitReached());
  // One millisecond before the long time ends the notice must still be there. With the ordinary
  // 2000 ms it would have gone long before.
  await pass(LONG_TOAST_MS - 1);
  expect([actions().keptOffline, said()]).toEqual([false, expect.stringContaining('200 個')]);
});

test.each(['toggleLock', 'duplicatePage', 'archivePage', 'deletePage'] as const)(
  '%s waits until the last changes were saved',
  async (action) => {
    const flush = handCalls<[], void>();
    const { actions, requests, pass } = await open(flush);
    const started = () => requests.calls.length;
    void actions()[action]();
    await pass(0);
    expect(started()).toBe(0);
    // A failed flush does not stop the action: its first request goes out all the same.
    await flush.at(0).fail();
    expect(started()).toBe(1);
  },
);

// `duplicatePage` is not in this list because it calls `flushContent` directly and does not go
// through `sendUnsavedChanges`.
test.each(['toggleLock', 'archivePage', 'deletePage'] as const)(
  'the window asks before it closes while %s waits for the last changes',
  async (action) => {
    const flush = handCalls<[], void>();
    const { actions, pass } = await open(flush);
    const isLost = () => pageUnsavedWork.isLostBy('close');
    expect(isLost()).toBe(false);
    void actions()[action]();
    await pass(0);
    // Only closing the window would lose the changes here; going to `/document` inside the app
    // does not.
    expect([isLost(), pageUnsavedWork.isLostBy({ to: '/document' })]).toEqual([true, false]);
    await flush.at(0).answer();
    expect(isLost()).toBe(false);
  },
);

test('鎖定頁面 has the state that the person wants, even if the browser sends the request twice or the response is lost', async () => {
  const { actions, requests, row, said, sync, pass } = await open();
  void actions().toggleLock();
  // A second press, because nothing has changed on the screen yet.
  void actions().toggleLock();
  await pass(0);
  // The site answers false although true is wanted, so a second request follows. The second press
  // then finds the row locked and sends nothing, which keeps the count at two.
  await requests.at(0).answer({ locked: false });
  await requests.at(1).answer({ locked: true });
  expect([row().locked, said()]).toEqual([true, '已鎖定，禁止編輯']);
  expect(requests.calls).toHaveLength(2);

  void actions().toggleLock();
  await pass(0);
  await requests.at(2).fail();
  // The response was lost, but the synced row is unlocked, as the third press wanted. The action
  // therefore ends as a success.
  sync([treeRow('p')]);
  const state = async () => {
    await pass(0);
    return [row().locked, said()];
  };
  await expect.poll(state).toEqual([false, '已允許編輯']);
});

test.each([
  ['the response was lost', new TypeError('Failed to fetch')],
  ['the browser sent it twice', new HttpError(403, '')],
])('封存頁面 closes the page that the sync shows in 封存, although %s', async (_name, error) => {
  const { actions, requests, followUps, said, sync, pass } = await open();
  void actions().archivePage();
  await pass(0);
  // This request only checks whether the site can be reached. It is repeated before each `look`.
  await requests.at(0).answer(null);
  await requests.at(1).fail(error);
  await pass(0);
  await requests.at(2).answer(null);
  // The failed request alone proves nothing about the page. The action waits until the sync shows
  // it as archived, and must not report a failure meanwhile.
  expect(followUps.onArchived).not.toHaveBeenCalled();
  sync([treeRow('p', { archived_at: '2026-07-01' })]);
  await pass(0);
  expect([followUps.onArchived.mock.calls.length, said()]).toEqual([1, null]);
});

test('an action runs once at a time, and a page that was closed deletes and reports nothing', async () => {
  const { actions, requests, followUps, said, pass } = await open();
  for (const action of ['duplicatePage', 'duplicatePage', 'archivePage'] as const) void actions()[action]();
  await pass(0);
  // One duplicate and the archive are under way. The second duplicate press was dropped, since the
  // first had not ended.
  expect(requests.calls).toHaveLength(2);
  actions().pageClosed();
  // This request only checks whether the site can be reached.
  await requests.at(0).answer(null);
  await requests.at(1).fail();
  await requests.at(2).answer({ id: 'copy' });
  await actions().deletePage();
  // The copy is still handed to its follow-up after the close, but the failed archive says nothing
  // and the delete does not reach `onDeleted`.
  expect([followUps.onDuplicated.mock.calls.length, followUps.onDeleted.mock.calls, said()]).toEqual([
    1,
    [],
    null,
  ]);
});

test('a second notice is visible for its full time', async () => {
  const { notify, said, pass } = await open();
  for (const words of ['一', '二']) {
    notify(words);
    await pass(TOAST_MS - 1);
  }
  // The second notice came at 1999 ms and is still there at 3998 ms. The timer of the first would
  // have cleared it at 2000 ms if it had not been cancelled.
  expect(said()).toBe('二');
  await pass(1);
  expect(said()).toBeNull();
});

test('a copy writes to the clipboard during the press, and reports a failure', async () => {
  const { store, row, said, notify, pass } = await open();
  const writeText = handCalls<[string], boolean>();
  const handlers = pageMenuHandlers({
    actions: store,
    clipboard: { writeText },
    sitePages: { address: (path) => path, origin: () => 'https://site.test' },
    page: { ...row(), slug: 'plan' },
    notify,
    markdown: () => Promise.reject(new Error('no editor')),
  });
  handlers.copyLink();
  // Nothing is awaited between the press and this check, so it fails if the write moves out of the
  // press.
  expect(writeText.at(0).args).toEqual(['https://site.test/document/plan']);
  await writeText.at(0).answer(false);
  expect(said()).toBe('複製失敗');
  // Clears the first notice, so that the same words below can only come from the failed Markdown
  // read.
  await pass(TOAST_MS);
  handlers.copyMarkdown();
  await pass(0);
  expect([said(), writeText.calls.length]).toEqual(['複製失敗', 1]);
});
