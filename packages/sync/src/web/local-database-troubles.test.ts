/*
 * Puts the local database through failures in real Chromium windows: a crash, a hanging worker, a
 * full disk, a damaged file, a wrong clock and a sync service that does not answer. Functions
 * given to `evaluate` run inside the window, where `databasePage` is a global. The DevTools
 * protocol ends processes and limits the storage from outside, while the practice site changes
 * rows and records what the sync asked for. Results arrive through a worker and a network, so most
 * of them are polled.
 */
import type { DatabasePage } from '@velmora/test-kit/database-windows/database-page';
import {
  createDatabaseWindows,
  type DatabaseWindows,
  type Device,
} from '@velmora/test-kit/database-windows/database-windows';
import {
  openConnected,
  openWindow,
  rowsOnDevice,
  startSiteWithChats,
  texts,
  TIME,
} from '@velmora/test-kit/database-windows/site-with-chats';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, describe, test as testOf } from 'vitest';
import type { PracticeSite } from '../../../../practice-site/src/practice-site';
import { chromiumPath } from '../../../../scripts/chromium-path.mjs';
import { desktopContentSecurityPolicy } from '../../../../src/main/app-scheme/content-security-policy';

declare const databasePage: DatabasePage;

let windows: DatabaseWindows;

// One browser serves all tests here. What a test changes is kept apart by the fixtures below.
beforeAll(async () => {
  windows = await createDatabaseWindows({
    chromium: chromiumPath(),
    policy: desktopContentSecurityPolicy('http://127.0.0.1'),
  });
});
afterAll(() => windows.close());

/**
 * Every test gets its own site and its own device, because the tests run at the same time and
 * would otherwise see each other's rows, locks and storage limits. The code after `provide` runs
 * when the test has ended.
 */
const test = testOf.extend<{ site: PracticeSite; device: Device }>({
  // oxlint-disable-next-line no-empty-pattern -- Vitest reads from the pattern which other values this one needs
  site: async ({}, provide) => {
    const site = await startSiteWithChats();
    await provide(site);
    await site.close();
  },
  // oxlint-disable-next-line no-empty-pattern -- as above
  device: async ({}, provide) => {
    const device = await windows.newDevice();
    await provide(device);
    await device.close();
  },
});

/** Ends the page's process. The shared worker runs in the process of the window that started it. */
async function crash(page: Page): Promise<void> {
  const session = await page.context().newCDPSession(page);
  // The reply is not awaited, because a process that has just ended may never send one, and a
  // rejection must not fail the test. The crash event is what counts.
  session.send('Page.crash').catch(() => {});
  await page.waitForEvent('crash');
}

/** Makes the worker hang, so that it does not respond to new windows either. */
async function hangWorkerOf(page: Page): Promise<void> {
  const target = await page.context().newCDPSession(page);
  const { targetInfo } = await target.send('Target.getTargetInfo');
  const browser = await page.context().browser()!.newBrowserCDPSession();
  const { targetInfos } = await browser.send('Target.getTargets');
  // Tests run at the same time in one browser, so it can have several shared workers. The
  // context's id picks the one that belongs to this page.
  const worker = targetInfos.find(
    ({ type, browserContextId }) =>
      type === 'shared_worker' && browserContextId === targetInfo.browserContextId,
  )!;
  const { sessionId } = await browser.send('Target.attachToTarget', { targetId: worker.targetId });
  // The timer lets the evaluation return before the endless loop begins. With the bare loop, no
  // reply would come, and the wait for `heard` would not end.
  const expression = 'setTimeout(() => { for (;;); })';
  const message = JSON.stringify({ id: 1, method: 'Runtime.evaluate', params: { expression } });
  // Listens before the message is sent, so that the reply cannot be missed.
  const heard = new Promise((resolve) => browser.once('Target.receivedMessageFromTarget', resolve));
  await browser.send('Target.sendMessageToTarget', { sessionId, message });
  await heard;
  // If a debugger is attached to the worker that ends, the browser stops the next one when it starts.
  await browser.send('Target.detachFromTarget', { sessionId });
  await browser.detach();
}

const pagesThatWatchTheWorker = (page: Page) =>
  page.evaluate(async () => {
    // A page that watches the worker has a lock request that stays pending while the worker holds
    // the lock. The query covers the page's whole origin, so one window can count the requests of
    // all of them.
    const { pending = [] } = await navigator.locks.query();
    return pending.filter(({ name }) => name!.startsWith('life of database')).length;
  });

/** Overwrites the whole file, and removes what the worker has cached of it. */
const damageFile = (page: Page) =>
  page.evaluate(async () => {
    const { name } = (await indexedDB.databases()).find((each) => each.name?.includes('workspace'))!;
    const file = await new Promise<IDBDatabase>((resolve) => {
      const request = indexedDB.open(name!);
      request.onsuccess = () => resolve(request.result);
    });
    await new Promise<void>((resolve) => {
      const writing = file.transaction('blocks', 'readwrite');
      writing.objectStore('blocks').openCursor().onsuccess = ({ target }) => {
        const cursor = (target as IDBRequest<IDBCursorWithValue | null>).result;
        // Without a further request, the transaction completes, and `oncomplete` ends the wait
        // below.
        if (!cursor) return;
        // Replaces every byte of the block, so that neither the file's header nor any of its pages
        // is left intact.
        cursor.value.data.fill(7);
        cursor.update(cursor.value);
        cursor.continue();
      };
      writing.oncomplete = () => resolve();
    });
    // An open connection would get in the way of a later deletion of the file.
    file.close();
    await databasePage.store.powerSync()?.execute('PRAGMA shrink_memory');
  });

const runningWorkers = (page: Page) =>
  page.evaluate(async () => {
    // Counts the locks that are held, in contrast to the pending ones above. Shared holders are
    // left out, so a result of 1 means a single exclusive owner.
    const { held = [] } = await navigator.locks.query();
    return held.filter(({ name, mode }) => mode === 'exclusive' && name!.startsWith('life of')).length;
  });

/**
 * Controls the storage limit of the page's origin. A quota of one byte makes further writes fail,
 * and the same command without a size removes the limit again. As the limit is for the origin, it
 * also affects other windows of the same device.
 */
async function diskOf(page: Page) {
  const session = await page.context().newCDPSession(page);
  const { origin } = new URL(page.url());
  return {
    fill: () => session.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 1 }),
    makeSpace: () => session.send('Storage.overrideQuotaForOrigin', { origin }),
    isReported: () => page.evaluate(() => databasePage.troubles.getState().storageFailedAt !== null),
  };
}

// Most of these tests wait until the program tries something again, so they run at the same time.
describe.concurrent('the local database', () => {
  test('when the first window crashes, the reads, watches and streams of the others continue, and they can clear the store', async ({
    device,
    expect,
    site,
  }) => {
    // The windows open one after the other, so the worker starts in the process of `first`, which
    // is the one that crashes later.
    const [first, second] = [
      await openConnected(site, device, 'lin'),
      await openConnected(site, device, 'lin'),
    ];
    await second.evaluate(async () => {
      const database = databasePage.store.powerSync()!;
      const read = async () => {
        const rows = await database.getAll<{ id: string }>('SELECT id FROM chat_messages ORDER BY id');
        // The title makes the last result visible from outside: "m1" at first, and "m1,m3" when
        // the new row has arrived.
        document.title = rows.map(({ id }) => id).join();
      };
      database.onChange({ onChange: read }, { tables: ['chat_messages'], triggerImmediate: true });
      const stream = await database
        .syncStream('conversation_messages', { conversation_id: 'c1' })
        .subscribe({ ttl: 60 });
      // Keeps the handle of the stream reachable after this function has returned.
      Object.assign(globalThis, { stream });
    });
    await expect.poll(() => second.title()).toBe('m1');

    // When the worker ends, a read is waiting for this write.
    await first.evaluate(
      () =>
        new Promise<void>((resolve) => {
          // Resolves as soon as the transaction has begun. Its callback never finishes, so the
          // write stays open until the worker is gone.
          void databasePage.store.powerSync()!.writeTransaction(() => new Promise(() => resolve()));
        }),
    );
    const waiting = texts(second);
    await hangWorkerOf(first);
    // This window opens when the worker already hangs, so its first read has to survive the change
    // of workers too.
    const late = await openWindow(site, device, 'lin');
    const waitingLate = texts(late);
    // Three windows are open. The crash must wait until all three watch the worker, or one of them
    // might not notice its end.
    await expect.poll(() => pagesThatWatchTheWorker(second)).toBe(3);
    await crash(first);
    // Empties the record, so that the last request checked below cannot be one from before the
    // crash.
    site.sync.asked.length = 0;
    site.tables.chat_messages.put({ id: 'm3', conversation_id: 'c1', content: '新的', created_at: TIME });
    await expect.poll(() => second.title()).toBe('m1,m3');
    expect(await waiting).toContain('早安');
    expect(await waitingLate).toContain('早安');
    // The stream was opened by the second window through the old worker. Its name in a new request
    // shows that the subscription has outlived that worker.
    expect(JSON.stringify(site.sync.asked.at(-1))).toContain('conversation_messages');

    await second.evaluate(() => databasePage.clear());
    // Clearing works through the replacement worker as well, although the old one ended in the
    // middle of a write.
    expect(await rowsOnDevice(second)).toBe(0);
    expect(device.errors).toEqual([]);
  });

  test('if the disk is full for some time, the rows can still be read, the problem is reported, and then the sync continues', async ({
    device,
    expect,
    site,
  }) => {
    const [page, second] = [
      await openConnected(site, device, 'lin'),
      await openConnected(site, device, 'lin'),
    ];
    await expect.poll(() => texts(second)).toEqual(['早安']);
    const session = await page.context().newCDPSession(page);
    const origin = new URL(page.url()).origin;
    const failed = (on: Page) => on.evaluate(() => databasePage.troubles.getState().storageFailedAt !== null);

    // From here on the device cannot store anything new, so the row put next cannot be saved until
    // the limit is removed.
    await session.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 1 });
    site.tables.chat_messages.put({ id: 'm3', conversation_id: 'c1', content: '新的', created_at: TIME });
    await expect.poll(() => failed(page)).toBe(true);
    // The limit was set through the first window, but the second one must report the failure as
    // well.
    await expect.poll(() => failed(second)).toBe(true);
    // Only the old row is required here. Whether the new one can already be seen is left open.
    expect(await texts(second)).toContain('早安');

    await session.send('Storage.overrideQuotaForOrigin', { origin });
    await expect.poll(() => texts(second)).toEqual(['早安', '新的']);
    await expect.poll(() => failed(page)).toBe(false);
    // Checked without a poll: when the first window has withdrawn its report, the second must have
    // done so too.
    expect(await failed(second)).toBe(false);
  });

  test('a damaged file is emptied, and its rows and open chats are synced again from the site', async ({
    device,
    expect,
    site,
  }) => {
    const [page, second] = [
      await openConnected(site, device, 'lin'),
      await openConnected(site, device, 'lin'),
    ];
    await expect.poll(() => texts(second)).toEqual(['早安']);
    await second.evaluate(async () => {
      const database = databasePage.store.powerSync()!;
      const stream = await database
        .syncStream('conversation_messages', { conversation_id: 'c1' })
        .subscribe({ ttl: 60 });
      // Each entry pairs the sync status with the number of rows at that moment, so that a short
      // wrong state is recorded even if no poll would catch it.
      const seen: [synced: boolean, rows: number][] = [];
      const read = async () => {
        const { rows } = await database.get<{ rows: number }>('SELECT COUNT(*) AS rows FROM chat_messages');
        seen.push([database.currentStatus.hasSynced === true, rows]);
      };
      database.onChange({ onChange: read }, { tables: ['chat_messages'], triggerImmediate: true });
      Object.assign(globalThis, { stream, seen });
    });

    await damageFile(page);
    await expect.poll(() => texts(page)).toEqual(['早安']);
    // No poll is needed here, as both windows read the same file, and the first has already seen
    // the row again.
    expect(await texts(second)).toEqual(['早安']);
    const seen = await second.evaluate(() => (globalThis as unknown as { seen: [boolean, number][] }).seen);
    // An entry such as [false, 0] is fine while the file is being filled again. [true, 0] is not:
    // the window would show an empty chat as if it were complete.
    expect(seen.filter(([synced, rows]) => synced && rows === 0)).toEqual([]);
    // The chat that the second window had open must be asked for again, although the record of it
    // was lost with the file.
    await expect.poll(() => JSON.stringify(site.sync.asked.at(-1))).toContain('conversation_messages');

    // With both windows closed, the second round begins with a new window, and the damage is done
    // before its chat background starts.
    for (const window of [page, second]) await window.close();
    const next = await openWindow(site, device, 'lin');
    await damageFile(next);
    await next.evaluate(() => databasePage.startChatBackground());
    await expect.poll(() => texts(next)).toEqual(['早安']);
  });

  test('a program that starts with a full disk reports it, and has its chats when there is space', async ({
    device,
    expect,
    site,
  }) => {
    const page = await openWindow(site, device, 'lin');
    const disk = await diskOf(page);
    await disk.fill();
    // Kept as a promise, because the report has to appear while the start is still under way.
    const starting = page.evaluate(() => databasePage.startChatBackground());
    await expect.poll(disk.isReported).toBe(true);

    await disk.makeSpace();
    // The same start that met the full disk must finish with a config. It is not called a second
    // time.
    expect(await starting).toMatchObject({ currentUserId: 'lin' });
    await expect.poll(() => texts(page)).toEqual(['早安']);
    await expect.poll(disk.isReported).toBe(false);
  });

  test('a program that is started again on a full disk has the new rows when there is space', async ({
    device,
    expect,
    site,
  }) => {
    const page = await openConnected(site, device, 'lin');
    await expect.poll(() => texts(page)).toEqual(['早安']);
    const disk = await diskOf(page);
    await disk.fill();
    // The row arrives while nothing can be stored, so it has to be fetched again after the
    // restart.
    site.tables.chat_messages.put({ id: 'm3', conversation_id: 'c1', content: '新的', created_at: TIME });
    await expect.poll(disk.isReported).toBe(true);

    await page.reload();
    // When this warning is logged, the worker of the reloaded page has ended too.
    const refused = page.waitForEvent('console', (message) =>
      /favorites was not subscribed/.test(message.text()),
    );
    // Not awaited, as the disk is still full. The listener for the warning is already in place, so
    // the warning cannot be missed.
    await page.evaluate(() => void databasePage.startChatBackground());
    await refused;
    await disk.makeSpace();
    await expect.poll(() => texts(page)).toEqual(['早安', '新的']);
    await expect.poll(disk.isReported).toBe(false);
  });

  test('a window that opens while another one asks about unsaved text has the rows, and later the sync too', async ({
    device,
    expect,
    site,
  }) => {
    const asking = await openConnected(site, device, 'lin');
    await expect.poll(() => texts(asking)).toEqual(['早安']);
    // Cancelling this event makes the browser ask before it closes the page.
    await asking.evaluate(() => addEventListener('beforeunload', (event) => event.preventDefault()));
    // The browser only shows the question for a page that was used.
    await asking.mouse.click(5, 5);
    const question = asking.waitForEvent('dialog');
    // With this option, the call runs the page's handler and does not wait for the page to close.
    // The question then stays open while the next window starts.
    void asking.close({ runBeforeUnload: true });
    const dialog = await question;

    const page = await openWindow(site, device, 'lin');
    expect(await texts(page)).toEqual(['早安']);
    // The sync may have to wait for the window with the open question, so this call is not
    // awaited. The rows above had to be there without it.
    await page.evaluate(() => void databasePage.store.connect('lin'));
    // Dismissing the question keeps the first window open, so both windows go on side by side.
    await dialog.dismiss();
    site.tables.chat_messages.put({ id: 'm3', conversation_id: 'c1', content: '新的', created_at: TIME });
    await expect.poll(() => texts(page)).toEqual(['早安', '新的']);
    await expect
      .poll(() => page.evaluate(() => databasePage.store.powerSync()!.currentStatus.connected))
      .toBe(true);
    // Two windows that each had a worker of their own would give 2 here.
    expect(await runningWorkers(page)).toBe(1);
  });

  test('if the clock is fast, the sync stops, and every window reports it until the clock is right', async ({
    device,
    expect,
    site,
  }) => {
    const [page, second] = [await openWindow(site, device, 'lin'), await openWindow(site, device, 'lin')];
    const fastBy = (on: Page) => on.evaluate(() => databasePage.troubles.getState().clockIsFastBy);
    await page.evaluate(() => {
      const now = Date.now;
      Object.assign(globalThis, { setClockRight: () => (Date.now = now) });
      // 720,000 ms are 12 minutes. The real function was stored first, so that the clock can be
      // put right later, and the second window's clock is not touched.
      Date.now = () => now() + 720_000;
      return databasePage.store.connect('lin');
    });
    await second.evaluate(() => databasePage.store.openFor('lin'));
    // Rounding to minutes absorbs the time that the request takes. While nothing is reported, null
    // counts as 0, and the poll goes on.
    await expect.poll(async () => Math.round((await fastBy(page))! / 60_000)).toBe(12);

    await page.evaluate(() => (globalThis as unknown as { setClockRight(): void }).setClockRight());
    // The second window has never connected itself. Its rows come through the sync that the first
    // window started.
    await expect.poll(() => texts(second)).toEqual(['早安']);
    await expect.poll(() => fastBy(page)).toBeNull();
  });

  test('if a store cannot be cleared, its file is deleted, so that the next page finds no rows', async ({
    device,
    expect,
    site,
  }) => {
    const page = await openConnected(site, device, 'lin');
    await expect.poll(() => texts(page)).toEqual(['早安']);
    await page.evaluate(() => {
      // Makes the normal clearing fail in this page, which leaves the deletion of the file as the
      // way to remove the rows.
      databasePage.store.powerSync()!.disconnectAndClear = () => Promise.reject(new Error('It is stuck.'));
      return databasePage.clear();
    });
    // The new page has the real method again and does not connect, so any row it finds would come
    // from the device.
    await page.reload();
    expect(await texts(page)).toEqual([]);
  });

  test('rows that were synced earlier are available without the sync service, and the sync later continues from there', async ({
    device,
    expect,
    site,
  }) => {
    const visit = await openConnected(site, device, 'lin');
    await expect.poll(() => texts(visit)).toEqual(['早安']);
    await visit.close();
    // Paused before the new window opens, so the rows it reads can only be those that the earlier
    // visit has stored.
    site.sync.pause();

    const page = await openWindow(site, device, 'lin');
    await page.evaluate(() => databasePage.store.openFor('lin'));
    expect(await texts(page)).toEqual(['早安']);

    // Waits for the request from before the connect, so that it is not missed. The new row is then
    // added when the connect is known to be under way.
    const tokenFetch = page.waitForRequest(/\/api\/sync\/token$/);
    await page.evaluate(() => void databasePage.store.connect('lin'));
    await tokenFetch;
    site.tables.chat_messages.put({ id: 'm4', conversation_id: 'c1', content: '晚安', created_at: TIME });
    site.sync.resume();
    await expect.poll(() => texts(page)).toEqual(['早安', '晚安']);
    // Each bucket in the request names the position after which the client wants changes. A
    // position above 0 for the chat messages shows that the sync continues from the stored rows
    // and does not begin again.
    const again = site.sync.asked.at(-1)!.buckets;
    expect(again.length).toBeGreaterThan(0);
    expect(again.some(({ name, after }) => name.includes('my_chat_messages') && Number(after) > 0)).toBe(
      true,
    );
  });
});
