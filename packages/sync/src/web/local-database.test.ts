/*
 * Checks the normal life of the local database in real windows: syncing between them, changes of
 * access and of person, clearing, token renewal and the choice of subscriptions. All tests share
 * one device and run one after another, while each gets a new practice site. What a test leaves on
 * the device is cleared through a window that stays open throughout. Code inside `evaluate` runs
 * in the page and reaches the program through the global `databasePage`.
 */
import type { DatabasePage } from '@velmora/test-kit/database-windows/database-page';
import {
  createDatabaseWindows,
  type DatabaseWindows,
  type Device,
} from '@velmora/test-kit/database-windows/database-windows';
import {
  openConnected as openConnectedOn,
  openWindow,
  rowsOnDevice,
  startSiteWithChats,
  texts,
  TIME,
} from '@velmora/test-kit/database-windows/site-with-chats';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import type { PracticeSite } from '../../../../practice-site/src/practice-site';
import { pageChromiumPath } from '../../../../scripts/chromium-path.mjs';
import { desktopContentSecurityPolicy } from '../../../../src/main/app-scheme/content-security-policy';

declare const databasePage: DatabasePage;

let site: PracticeSite;
let windows: DatabaseWindows;
let device: Device;
/** Stays open, so that the worker and its database need not be started again for each test. */
let keeper: Page;

beforeAll(async () => {
  windows = await createDatabaseWindows({
    chromium: pageChromiumPath(),
    policy: desktopContentSecurityPolicy('http://127.0.0.1'),
  });
  device = await windows.newDevice();
  keeper = await device.open({ site: 'http://127.0.0.1', person: '', token: '' });
  await rowsOnDevice(keeper);
});
afterAll(() => windows.close());

beforeEach(async () => {
  site = await startSiteWithChats();
});
afterEach(async () => {
  // The other windows are closed first, so that none of them can write again after the store was
  // cleared. The site ends last, since the windows still talk to it.
  for (const page of keeper.context().pages()) if (page !== keeper) await page.close();
  await keeper.evaluate(() => databasePage.store.clear());
  await site.close();
});

const open = (person: string) => openWindow(site, device, person);
const openConnected = (person: string) => openConnectedOn(site, device, person);

/** Whether the text is anywhere in the database's file, also where SQLite does not read it any more. */
const fileHolds = (page: Page, text: string) =>
  page.evaluate(async (wanted) => {
    // Reads the stored blocks past SQLite, because a query would not show text in pages that are
    // no longer used.
    const { name } = (await indexedDB.databases()).find((each) => each.name?.includes('workspace'))!;
    const settled = <Value>(request: IDBRequest<Value>) =>
      new Promise<Value>((resolve) => (request.onsuccess = () => resolve(request.result)));
    const file = await settled(indexedDB.open(name!));
    const blocks = await settled<{ data: Uint8Array }[]>(
      file.transaction('blocks').objectStore('blocks').getAll(),
    );
    file.close();
    // Invalid bytes become replacement characters and do not throw, so binary blocks can be
    // searched as well. A text that is split between two blocks would not be found.
    return blocks.some(({ data }) => new TextDecoder().decode(data).includes(wanted));
  }, text);

test('two windows get the changes of the site, and if one crashes during a write, the other one still works', async () => {
  const [one, two] = [await openConnected('lin'), await openConnected('lin')];
  await expect.poll(() => texts(one)).toEqual(['早安']);
  // Begins to listen before the site changes anything. The promise is awaited after the changes.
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
  // One row was added and one removed, so this exact list shows that both changes have arrived.
  await expect.poll(() => texts(one)).toEqual(['新的']);
  expect(await texts(two)).toEqual(['新的']);

  await one.evaluate(
    () =>
      new Promise<void>((resolve) => {
        void databasePage.store.powerSync()!.writeTransaction(async (transaction) => {
          // The insert has run when the promise resolves, but the transaction never ends. Closing
          // the window therefore interrupts it in the middle of a write.
          await transaction.execute("INSERT INTO recent_pages (id, page_id) VALUES ('lost', 'lost')");
          resolve();
          await new Promise(() => {});
        });
      }),
  );
  await one.close();
  const kept = await two.evaluate(async () => {
    const database = databasePage.store.powerSync()!;
    // This write would wait forever if the closed window still held its transaction. The result
    // must also lack "lost", which was never committed.
    await database.execute("INSERT INTO recent_pages (id, page_id) VALUES ('kept', 'kept')");
    return database.getAll('SELECT id FROM recent_pages');
  });
  expect(kept).toEqual([{ id: 'kept' }]);
  expect(device.errors).toEqual([]);
});

test('a new file has pages of 32 kB, even after it was emptied', async () => {
  // The size is read after a clearing, because the rewriting of the file could change it. 32 kB
  // are 32 × 1,024 = 32,768 bytes.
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
  // The time is compared as text: a "T" between date and time, six decimal places and no time
  // zone.
  expect(time).toEqual({ created_at: '2026-07-15T10:00:00.000000' });

  site.sync.hold();
  // Moves the person from chat c1 to c2. She loses "早安" and gains "午安", but neither may show while
  // the sync is held.
  site.tables.chat_conversation_participants.patch('c1-lin', { conversation_id: 'c2' });
  // When a later subscription was synced, a write that was not paused would have arrived too.
  await page.evaluate(async () => {
    // A stream with an unknown name must not keep the later one from being synced.
    const handle = await databasePage.store.powerSync()!.syncStream('misspelt').subscribe({ ttl: 60 });
    const later = await databasePage.store.powerSync()!.syncStream('page_favorites').subscribe({ ttl: 60 });
    await later.waitForFirstSync();
    handle.unsubscribe();
  });
  expect(await texts(page)).toEqual(['早安']);
  site.sync.release();
  await expect.poll(() => texts(page)).toEqual(['午安']);

  await page.close();
  // The window that stays open has no connection to this site, so the count falls to 0 when the
  // page is gone.
  await expect.poll(() => site.sync.connections()).toBe(0);
  // Takes the expected fault out of the site's list while checking it.
  expect(String(site.faults.splice(0))).toContain('No feature declares the sync stream "misspelt"');
});

test('a sign-out during a connect leaves nothing on the device', async () => {
  // Holds back the answer with the token, which stops the connect halfway.
  const token = site.hold({ path: '/api/sync/token' });
  const page = await open('lin');
  // The clearing may make this connect fail. That is allowed, so the rejection is dropped.
  const connecting = page.evaluate(() => databasePage.store.connect('lin').catch(() => {}));
  await token.arrived();
  await page.evaluate(() => databasePage.clear());
  token.release();
  // The rows are counted when the connect has settled, as it could still write something after the
  // token arrived.
  await connecting;
  expect(await rowsOnDevice(page)).toBe(0);
  expect(site.sync.connections()).toBe(0);
});

test('a person never reads the rows that another person has left on the device', async () => {
  const before = await openConnected('lin');
  await expect.poll(() => texts(before)).toEqual(['早安']);
  await before.close();

  // Without the sync, any row that the second person reads would be one that the first has left.
  site.sync.pause();
  const page = await open('wu');
  const config = await page.evaluate(() => databasePage.startChatBackground());
  expect(config).toMatchObject({ currentUserId: 'wu' });
  expect(await texts(page)).toEqual([]);
  site.sync.resume();
  await expect.poll(() => texts(page)).toEqual(['午安']);
});

test('a page gets its rows although the site has failed once at its start', async () => {
  // The first request gets status 500 and later ones get the normal answer, so the page must try
  // again by itself.
  site.disturb({ path: '/api/client-config', answer: { status: 500 }, times: 1 });
  const page = await open('lin');
  await page.evaluate(() => databasePage.startChatBackground());
  await expect.poll(() => texts(page)).toEqual(['早安']);
});

test('if a clearing was interrupted, the next open finishes it, so that no text stays in the file', async () => {
  const page = await openConnected('lin');
  await expect.poll(() => texts(page)).toEqual(['早安']);
  await page.evaluate(async () => {
    const database = databasePage.store.powerSync()!;
    const execute = database.execute.bind(database);
    database.execute = (sql, parameters) => {
      // Stops the clearing at its last cleaning step. SQLite leaves the bytes of deleted rows in
      // the file until it is rewritten, which VACUUM does.
      if (sql === 'VACUUM') throw new Error('closed');
      return execute(sql, parameters);
    };
    await databasePage.store.clear().catch(() => {});
  });
  // Makes sure that the text really is still there. Otherwise the check at the end would pass
  // without proving anything.
  expect(await fileHolds(page, '早安')).toBe(true);
  await page.close();

  const next = await open('wu');
  // Opening the store is enough to finish the clearing. No connect is needed.
  await next.evaluate(() => databasePage.store.openFor('wu'));
  expect(await fileHolds(next, '早安')).toBe(false);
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
  // The time must be that of the sync just awaited, so it may differ from now by less than 10
  // seconds.
  expect(Math.abs(syncedAt! - Date.now())).toBeLessThan(10_000);

  const tokens = () => site.asked.filter(({ path }) => path === '/api/sync/token').length;
  const before = tokens();
  // Tells the client that its token is valid for only 20 more seconds. One more token request than
  // before shows that it was renewed.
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
  // During the pause, the last known time could be outdated, so the mark must be unknown and not
  // still "one".
  await expect.poll(bodiesMark).toEqual({ known: false });
  // Changed during the pause, so "two" can reach the page only after the sync has resumed.
  site.tables.custom_table_change_marks.put(mark('two'));
  site.sync.resume();
  await expect.poll(bodiesMark).toEqual({ known: true, bodiesChangedAt: 'two' });
  // The exact list also shows that the pause and the new connection did not report "one" a second
  // time.
  await expect.poll(heard).toEqual(['one', 'two']);
});

test('if there are more subscriptions than the sync service allows, the oldest ones are ended, and everything else continues', async () => {
  const page = await open('lin');
  await page.evaluate(async () => {
    await databasePage.store.openFor('lin');
    const database = databasePage.store.powerSync()!;
    // Opening 1,200 chats would take half a minute, so one is opened and its record is copied.
    await database.syncStream('conversation_messages', { conversation_id: 'old-0' }).subscribe({ ttl: 60 });
    // The query counts from 1 to 1,200 and joins each number with the stored record, which gives
    // the copies old-1 to old-1200. With old-0 and the chat opened next, that makes 1,202 chats.
    await database.execute(`
      WITH RECURSIVE chats (number) AS (SELECT 1 UNION ALL SELECT number + 1 FROM chats WHERE number < 1200)
      INSERT INTO ps_stream_subscriptions (stream_name, local_params, ttl, expires_at)
      SELECT stream_name, json_object('conversation_id', 'old-' || number), ttl, expires_at
      FROM ps_stream_subscriptions, chats`);
    await database.syncStream('conversation_messages', { conversation_id: 'c1' }).subscribe({ ttl: 60 });
    await databasePage.store.connect('lin');
  });
  await expect.poll(() => texts(page)).toEqual(['早安']);

  const held = site.sync.asked
    .at(-1)!
    .streams.subscriptions.map(({ parameters }) => parameters?.conversation_id);
  // The chat opened last and the newest copy stay, while the oldest copy gives way.
  expect(held).toContain('c1');
  expect(held).toContain('old-1200');
  expect(held).not.toContain('old-1');
});

test('the conversation that was opened last is synced before those that were opened earlier', async () => {
  const page = await openConnected('lin');
  // Collects the conversations that the latest request asks for with priority 1. Streams without a
  // conversation are left out.
  const first = () => {
    const { subscriptions } = site.sync.asked.at(-1)!.streams;
    const own = subscriptions.filter(({ parameters }) => parameters?.conversation_id);
    return new Set(
      own.flatMap((each) => (each.override_priority === 1 ? [each.parameters!.conversation_id] : [])),
    );
  };
  // Opens c1 again at the end, so its earlier place must not count: the order follows the last
  // opening, not the first.
  for (const id of ['c1', 'c2', 'c1']) {
    await page.evaluate(async (opened) => {
      const database = databasePage.store.powerSync()!;
      await databasePage.subscribeConversationMessages(database, opened);
    }, id);
    // The sets must be equal, so the conversation opened before has to lose its priority when the
    // next one gets it.
    await expect.poll(first).toEqual(new Set([id]));
  }
});
