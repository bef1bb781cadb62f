import type { DatabasePage } from '@velmora/test-kit/database-windows/database-page';
import {
  createDatabaseWindows,
  type DatabaseWindows,
  type Device,
} from '@velmora/test-kit/database-windows/database-windows';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { startPracticeSite, type PracticeSite } from '../../../../practice-site/src/practice-site';
import type { SiteData } from '../../../../practice-site/src/kit/feature';
import { chromiumPath } from '../../../../scripts/chromium-path.mjs';
import { desktopContentSecurityPolicy } from '../../../../src/main/app-scheme/content-security-policy';

declare const databasePage: DatabasePage;

let site: PracticeSite;
let windows: DatabaseWindows;
let device: Device;
/** Stays open, so that the worker and its database need not be started again for each test. */
let keeper: Page;

beforeAll(async () => {
  windows = await createDatabaseWindows({
    chromium: chromiumPath(),
    policy: desktopContentSecurityPolicy('http://127.0.0.1'),
  });
  device = await windows.newDevice();
  keeper = await device.open({ site: 'http://127.0.0.1', person: '', token: '' });
  await rowsOnDevice(keeper);
});
afterAll(() => windows.close());

beforeEach(async () => {
  site = await startPracticeSite({ data: chats() });
});
afterEach(async () => {
  for (const page of keeper.context().pages()) if (page !== keeper) await page.close();
  await keeper.evaluate(() => databasePage.store.clear());
  await site.close();
});

const TIME = '2026-07-15T02:00:00.000Z';

function chats(): SiteData {
  const participant = (conversation: string, person: string) => ({
    id: `${conversation}-${person}`,
    conversation_id: conversation,
    participant_type: 'App\\User\\User',
    participant_id: person,
  });
  return {
    chat_conversations: [
      { id: 'c1', type: 'internal', title: '木作' },
      { id: 'c2', type: 'internal', title: '書店' },
    ],
    chat_conversation_participants: [participant('c1', 'lin'), participant('c2', 'wu')],
    chat_messages: [
      { id: 'm1', conversation_id: 'c1', content: '早安', created_at: TIME },
      { id: 'm2', conversation_id: 'c2', content: '午安', created_at: TIME },
    ],
    document_pages: [
      { id: 'd1', root_id: 'd1', share_root_id: 'd1', title: '估價', owner_id: 'lin', user_id: 'lin' },
    ],
  };
}

const open = (person: string, on = device) =>
  on.open({ site: site.address, person, token: site.tokens.signIn(person).access_token });

async function openConnected(person: string, on = device): Promise<Page> {
  const page = await open(person, on);
  await page.evaluate((id) => databasePage.store.connect(id), person);
  return page;
}

const texts = (page: Page) =>
  page.evaluate(async () => {
    const database = await databasePage.store.openLocal();
    const rows = await database.getAll<{ content: string }>('SELECT content FROM chat_messages ORDER BY id');
    return rows.map((row) => row.content);
  });

const rowsOnDevice = (page: Page) =>
  page.evaluate(async () => {
    const database = await databasePage.store.openLocal();
    let rows = 0;
    for (const { name } of database.schema.tables)
      rows += (await database.get<{ count: number }>(`SELECT COUNT(*) AS count FROM ${name}`)).count;
    return rows;
  });

test('two windows get the changes of the site, and if one crashes during a write, the other one still works', async () => {
  const [one, two] = [await openConnected('lin'), await openConnected('lin')];
  await expect.poll(() => texts(one)).toEqual(['早安']);
  const heard = two.evaluate(
    () =>
      new Promise<void>((resolve) => {
        databasePage.store
          .powerSync()!
          .onChange({ onChange: () => resolve() }, { tables: ['chat_messages'], throttleMs: 50 });
      }),
  );
  site.tables.chat_messages.put({ id: 'm3', conversation_id: 'c1', content: '新的', created_at: TIME });
  site.tables.chat_messages.remove('m1');
  await heard;
  await expect.poll(() => texts(one)).toEqual(['新的']);
  expect(await texts(two)).toEqual(['新的']);

  await one.evaluate(
    () =>
      new Promise<void>((resolve) => {
        void databasePage.store.powerSync()!.writeTransaction(async (transaction) => {
          await transaction.execute("INSERT INTO recent_pages (id, page_id) VALUES ('lost', 'lost')");
          resolve();
          await new Promise(() => {});
        });
      }),
  );
  await one.close();
  const kept = await two.evaluate(async () => {
    const database = databasePage.store.powerSync()!;
    await database.execute("INSERT INTO recent_pages (id, page_id) VALUES ('kept', 'kept')");
    return database.getAll('SELECT id FROM recent_pages');
  });
  expect(kept).toEqual([{ id: 'kept' }]);
  expect(device.errors).toEqual([]);
});

/** Ends the page's process. The shared worker runs in the process of the window that started it. */
async function crash(page: Page): Promise<void> {
  const session = await page.context().newCDPSession(page);
  session.send('Page.crash').catch(() => {});
  await page.waitForEvent('crash');
}

/** Makes the worker hang, so that it does not respond to new windows either. */
async function hangWorkerOf(page: Page): Promise<void> {
  const target = await page.context().newCDPSession(page);
  const { targetInfo } = await target.send('Target.getTargetInfo');
  const browser = await page.context().browser()!.newBrowserCDPSession();
  const { targetInfos } = await browser.send('Target.getTargets');
  const worker = targetInfos.find(
    ({ type, browserContextId }) =>
      type === 'shared_worker' && browserContextId === targetInfo.browserContextId,
  )!;
  const { sessionId } = await browser.send('Target.attachToTarget', { targetId: worker.targetId });
  const expression = 'setTimeout(() => { for (;;); })';
  const message = JSON.stringify({ id: 1, method: 'Runtime.evaluate', params: { expression } });
  const heard = new Promise((resolve) => browser.once('Target.receivedMessageFromTarget', resolve));
  await browser.send('Target.sendMessageToTarget', { sessionId, message });
  await heard;
  // If a debugger is attached to the worker that ends, the browser stops the next one when it starts.
  await browser.send('Target.detachFromTarget', { sessionId });
  await browser.detach();
}

const pagesThatWatchTheWorker = (page: Page) =>
  page.evaluate(async () => {
    const { pending = [] } = await navigator.locks.query();
    return pending.filter(({ name }) => name!.startsWith('life of database')).length;
  });

test('when the first window crashes, the reads, watches and streams of the others continue, and they can clear the store', async () => {
  const other = await windows.newDevice();
  const [first, second] = [await openConnected('lin', other), await openConnected('lin', other)];
  await second.evaluate(async () => {
    const database = databasePage.store.powerSync()!;
    const read = async () => {
      const rows = await database.getAll<{ id: string }>('SELECT id FROM chat_messages ORDER BY id');
      document.title = rows.map(({ id }) => id).join();
    };
    database.onChange({ onChange: read }, { tables: ['chat_messages'], triggerImmediate: true });
    const stream = await database
      .syncStream('conversation_messages', { conversation_id: 'c1' })
      .subscribe({ ttl: 60 });
    Object.assign(globalThis, { stream });
  });
  await expect.poll(() => second.title()).toBe('m1');

  // When the worker ends, a read is waiting for this write.
  await first.evaluate(
    () =>
      new Promise<void>((resolve) => {
        void databasePage.store.powerSync()!.writeTransaction(() => new Promise(() => resolve()));
      }),
  );
  const waiting = texts(second);
  await hangWorkerOf(first);
  const late = await open('lin', other);
  const waitingLate = texts(late);
  await expect.poll(() => pagesThatWatchTheWorker(second)).toBe(3);
  await crash(first);
  site.sync.asked.length = 0;
  site.tables.chat_messages.put({ id: 'm3', conversation_id: 'c1', content: '新的', created_at: TIME });
  await expect.poll(() => second.title()).toBe('m1,m3');
  expect(await waiting).toContain('早安');
  expect(await waitingLate).toContain('早安');
  expect(JSON.stringify(site.sync.asked.at(-1))).toContain('conversation_messages');

  await second.evaluate(() => databasePage.clear());
  expect(await rowsOnDevice(second)).toBe(0);
  expect(other.errors).toEqual([]);
  await other.close();
});

test('if the disk is full for some time, the rows can still be read, the problem is reported, and then the sync continues', async () => {
  const other = await windows.newDevice();
  const [page, second] = [await openConnected('lin', other), await openConnected('lin', other)];
  await expect.poll(() => texts(second)).toEqual(['早安']);
  const session = await page.context().newCDPSession(page);
  const origin = new URL(page.url()).origin;
  const failed = (on: Page) => on.evaluate(() => databasePage.troubles.getState().storageFailedAt !== null);

  await session.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 1 });
  site.tables.chat_messages.put({ id: 'm3', conversation_id: 'c1', content: '新的', created_at: TIME });
  await expect.poll(() => failed(page)).toBe(true);
  await expect.poll(() => failed(second)).toBe(true);
  expect(await texts(second)).toContain('早安');

  await session.send('Storage.overrideQuotaForOrigin', { origin });
  await expect.poll(() => texts(second)).toEqual(['早安', '新的']);
  await expect.poll(() => failed(page)).toBe(false);
  expect(await failed(second)).toBe(false);
  await other.close();
});

test('a damaged file is emptied, and its rows and open chats are synced again from the site', async () => {
  const other = await windows.newDevice();
  const [page, second] = [await openConnected('lin', other), await openConnected('lin', other)];
  await expect.poll(() => texts(second)).toEqual(['早安']);
  await second.evaluate(async () => {
    const database = databasePage.store.powerSync()!;
    const stream = await database
      .syncStream('conversation_messages', { conversation_id: 'c1' })
      .subscribe({ ttl: 60 });
    const seen: [synced: boolean, rows: number][] = [];
    const read = async () => {
      const { rows } = await database.get<{ rows: number }>('SELECT COUNT(*) AS rows FROM chat_messages');
      seen.push([database.currentStatus.hasSynced === true, rows]);
    };
    database.onChange({ onChange: read }, { tables: ['chat_messages'], triggerImmediate: true });
    Object.assign(globalThis, { stream, seen });
  });

  await damageFile(page);
  await expect.poll(() => texts(page), { timeout: 20_000 }).toEqual(['早安']);
  expect(await texts(second)).toEqual(['早安']);
  const seen = await second.evaluate(() => (globalThis as unknown as { seen: [boolean, number][] }).seen);
  expect(seen.filter(([synced, rows]) => synced && rows === 0)).toEqual([]);
  await expect.poll(() => JSON.stringify(site.sync.asked.at(-1))).toContain('conversation_messages');

  for (const window of [page, second]) await window.close();
  const next = await open('lin', other);
  await damageFile(next);
  await next.evaluate(() => databasePage.startChatBackground());
  await expect.poll(() => texts(next), { timeout: 20_000 }).toEqual(['早安']);
  await other.close();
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
        if (!cursor) return;
        cursor.value.data.fill(7);
        cursor.update(cursor.value);
        cursor.continue();
      };
      writing.oncomplete = () => resolve();
    });
    file.close();
    await databasePage.store.powerSync()?.execute('PRAGMA shrink_memory');
  });

test('a program that starts with a full disk reports it, and has its chats when there is space', async () => {
  const other = await windows.newDevice();
  const page = await open('lin', other);
  const session = await page.context().newCDPSession(page);
  const { origin } = new URL(page.url());
  await session.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 1 });
  const starting = page.evaluate(() => databasePage.startChatBackground());
  const failed = () => page.evaluate(() => databasePage.troubles.getState().storageFailedAt !== null);
  await expect.poll(failed).toBe(true);

  await session.send('Storage.overrideQuotaForOrigin', { origin });
  expect(await starting).toMatchObject({ currentUserId: 'lin' });
  await expect.poll(() => texts(page)).toEqual(['早安']);
  await expect.poll(failed).toBe(false);
  await other.close();
});

test('a window that opens while another one asks about unsaved text has the rows, and later the sync too', async () => {
  const other = await windows.newDevice();
  const asking = await openConnected('lin', other);
  await expect.poll(() => texts(asking)).toEqual(['早安']);
  await asking.evaluate(() => addEventListener('beforeunload', (event) => event.preventDefault()));
  // The browser only shows the question for a page that was used.
  await asking.mouse.click(5, 5);
  const question = asking.waitForEvent('dialog');
  void asking.close({ runBeforeUnload: true });
  const dialog = await question;

  const page = await open('lin', other);
  expect(await texts(page)).toEqual(['早安']);
  await page.evaluate(() => void databasePage.store.connect('lin'));
  await dialog.dismiss();
  site.tables.chat_messages.put({ id: 'm3', conversation_id: 'c1', content: '新的', created_at: TIME });
  await expect.poll(() => texts(page)).toEqual(['早安', '新的']);
  await expect
    .poll(() => page.evaluate(() => databasePage.store.powerSync()!.currentStatus.connected))
    .toBe(true);
  expect(await runningWorkers(page)).toBe(1);
  await other.close();
});

const runningWorkers = (page: Page) =>
  page.evaluate(async () => {
    const { held = [] } = await navigator.locks.query();
    return held.filter(({ name, mode }) => mode === 'exclusive' && name!.startsWith('life of')).length;
  });

test('if the clock is fast, the sync stops, and every window reports it until the clock is right', async () => {
  const other = await windows.newDevice();
  const [page, second] = [await open('lin', other), await open('lin', other)];
  const fastBy = (on: Page) => on.evaluate(() => databasePage.troubles.getState().clockIsFastBy);
  await page.evaluate(() => {
    const now = Date.now;
    Object.assign(globalThis, { setClockRight: () => (Date.now = now) });
    Date.now = () => now() + 720_000;
    return databasePage.store.connect('lin');
  });
  await second.evaluate(() => databasePage.store.openFor('lin'));
  await expect.poll(async () => Math.round((await fastBy(page))! / 60_000)).toBe(12);

  await page.evaluate(() => (globalThis as unknown as { setClockRight(): void }).setClockRight());
  await expect.poll(() => texts(second)).toEqual(['早安']);
  await expect.poll(() => fastBy(page)).toBeNull();
  await other.close();
});

test('if a store cannot be cleared, its file is deleted, so that the next page finds no rows', async () => {
  const other = await windows.newDevice();
  const page = await openConnected('lin', other);
  await expect.poll(() => texts(page)).toEqual(['早安']);
  await page.evaluate(() => {
    databasePage.store.powerSync()!.disconnectAndClear = () => Promise.reject(new Error('It is stuck.'));
    return databasePage.clear();
  });
  await page.reload();
  expect(await texts(page)).toEqual([]);
  await other.close();
});

test('a new file has pages of 32 kB, even after it was emptied', async () => {
  await keeper.evaluate(() => databasePage.store.clear());
  const size = await keeper.evaluate(() => databasePage.store.powerSync()!.get('PRAGMA page_size'));
  expect(size).toEqual({ page_size: 32_768 });
});

test('rows wait while the sync is paused, have their times in the format of the real service, and are deleted when the person loses access', async () => {
  const page = await openConnected('lin');
  await expect.poll(() => texts(page)).toEqual(['早安']);
  const time = await page.evaluate(() =>
    databasePage.store.powerSync()!.get('SELECT created_at FROM chat_messages'),
  );
  expect(time).toEqual({ created_at: '2026-07-15T10:00:00.000000' });

  site.sync.hold();
  site.tables.chat_conversation_participants.patch('c1-lin', { conversation_id: 'c2' });
  // When a later subscription was synced, a write that was not paused would have arrived too.
  await page.evaluate(async () => {
    const handle = await databasePage.store.powerSync()!.syncStream('misspelt').subscribe({ ttl: 60 });
    const later = await databasePage.store.powerSync()!.syncStream('page_favorites').subscribe({ ttl: 60 });
    await later.waitForFirstSync();
    handle.unsubscribe();
  });
  expect(await texts(page)).toEqual(['早安']);
  site.sync.release();
  await expect.poll(() => texts(page)).toEqual(['午安']);

  await page.close();
  await expect.poll(() => site.sync.connections()).toBe(0);
  expect(String(site.faults.splice(0))).toContain('No feature declares the sync stream "misspelt"');
});

test('the rows of an earlier visit are available without the sync service, and the sync later continues from there', async () => {
  const other = await windows.newDevice();
  const visit = await openConnected('lin', other);
  await expect.poll(() => texts(visit)).toEqual(['早安']);
  await visit.close();
  site.sync.pause();

  const page = await open('lin', other);
  await page.evaluate(() => databasePage.store.openFor('lin'));
  expect(await texts(page)).toEqual(['早安']);

  const tokenFetch = page.waitForRequest(/\/api\/sync\/token$/);
  await page.evaluate(() => void databasePage.store.connect('lin'));
  await tokenFetch;
  site.tables.chat_messages.put({ id: 'm4', conversation_id: 'c1', content: '晚安', created_at: TIME });
  site.sync.resume();
  await expect.poll(() => texts(page)).toEqual(['早安', '晚安']);
  const again = site.sync.asked.at(-1)!.buckets;
  expect(again.length).toBeGreaterThan(0);
  expect(again.some(({ name, after }) => name.includes('my_chat_messages') && Number(after) > 0)).toBe(true);
  await other.close();
});

test('a sign-out during a connect leaves nothing on the device', async () => {
  const token = site.hold({ path: '/api/sync/token' });
  const page = await open('lin');
  const connecting = page.evaluate(() => databasePage.store.connect('lin').catch(() => {}));
  await token.arrived();
  await page.evaluate(() => databasePage.clear());
  token.release();
  await connecting;
  expect(await rowsOnDevice(page)).toBe(0);
  expect(site.sync.connections()).toBe(0);
});

test('a person never reads the rows that another person has left on the device', async () => {
  const before = await openConnected('lin');
  await expect.poll(() => texts(before)).toEqual(['早安']);
  await before.close();

  site.sync.pause();
  const page = await open('wu');
  const config = await page.evaluate(() => databasePage.startChatBackground());
  expect(config).toMatchObject({ currentUserId: 'wu' });
  expect(await texts(page)).toEqual([]);
  site.sync.resume();
  await expect.poll(() => texts(page)).toEqual(['午安']);
});

test('a token is renewed before it expires, and a stream tells when it was last synced', async () => {
  const page = await openConnected('lin');
  await page.evaluate(async () => {
    const stream = databasePage.store
      .powerSync()!
      .syncStream('conversation_messages', { conversation_id: 'c1' });
    const handle = await stream.subscribe({ ttl: 60 });
    await handle.waitForFirstSync();
  });
  const syncedAt = await page.evaluate(() =>
    databasePage
      .streamSyncedAt(databasePage.store.powerSync()!.currentStatus, 'conversation_messages', {
        conversation_id: 'c1',
      })
      ?.getTime(),
  );
  expect(Math.abs(syncedAt! - Date.now())).toBeLessThan(10_000);

  const tokens = () => site.asked.filter(({ path }) => path === '/api/sync/token').length;
  const before = tokens();
  site.sync.say({ token_expires_in: 20 });
  await expect.poll(tokens).toBeGreaterThan(before);
});

test('screens are told about a changed table, and only trust the time of the last body change while the sync is up to date', async () => {
  const mark = (time: string) => ({
    id: 'orders',
    rows_changed_at: time,
    fields_changed_at: null,
    views_changed_at: null,
    bodies_changed_at: time,
  });
  site.tables.custom_table_change_marks.put(mark('one'));
  const page = await openConnected('lin');
  await page.evaluate(() => {
    const heard: (string | null)[] = [];
    databasePage.changeMarks.watch('orders', ({ rowsChangedAt }) => heard.push(rowsChangedAt));
    Object.assign(globalThis, { heard });
  });
  const heard = () => page.evaluate(() => (globalThis as unknown as { heard: string[] }).heard);
  const bodiesMark = () => page.evaluate(() => databasePage.rowBodies.mark('lin', 'orders'));

  await expect.poll(heard).toEqual(['one']);
  await expect.poll(bodiesMark).toEqual({ known: true, bodiesChangedAt: 'one' });
  site.sync.pause();
  await expect.poll(bodiesMark).toEqual({ known: false });
  site.tables.custom_table_change_marks.put(mark('two'));
  site.sync.resume();
  await expect.poll(bodiesMark).toEqual({ known: true, bodiesChangedAt: 'two' });
  await expect.poll(heard).toEqual(['one', 'two']);
});

test('if there are more subscriptions than the sync service allows, the oldest ones are ended, and everything else continues', async () => {
  const page = await open('lin');
  await page.evaluate(async () => {
    await databasePage.store.openFor('lin');
    const database = databasePage.store.powerSync()!;
    // Opening 1,200 chats would take half a minute, so one is opened and its record is copied.
    await database.syncStream('conversation_messages', { conversation_id: 'old-0' }).subscribe({ ttl: 60 });
    await database.execute(`
      WITH RECURSIVE chats (number) AS (SELECT 1 UNION ALL SELECT number + 1 FROM chats WHERE number < 1200)
      INSERT INTO ps_stream_subscriptions (stream_name, local_params, ttl, expires_at)
      SELECT stream_name, json_object('conversation_id', 'old-' || number), ttl, expires_at
      FROM ps_stream_subscriptions, chats`);
    await database.syncStream('conversation_messages', { conversation_id: 'c1' }).subscribe({ ttl: 60 });
    await databasePage.store.connect('lin');
  });
  await expect.poll(() => texts(page), { timeout: 20_000 }).toEqual(['早安']);

  const held = site.sync.asked
    .at(-1)!
    .streams.subscriptions.map(({ parameters }) => parameters?.conversation_id);
  expect(held).toContain('c1');
  expect(held).toContain('old-1200');
  expect(held).not.toContain('old-1');
});
