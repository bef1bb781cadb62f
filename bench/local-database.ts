/*
 * Measures a local database that syncs from a practice site holding two chats, one of 100,000
 * messages and one of 200. The steps build on each other: the first open must meet an empty
 * device, the sync fills it, and the later changes, writes and reads work on the filled database.
 * Code passed to `evaluate` runs in the page and reaches the database through the global
 * `databasePage`, while the site is changed from this process. Most results are set against the
 * first open, and the sync against a plain write of the same rows.
 */
import { createHash } from 'node:crypto';
import type { DatabasePage } from '@velmora/test-kit/database-windows/database-page';
import { createDatabaseWindows } from '@velmora/test-kit/database-windows/database-windows';
import { startPracticeSite } from '../practice-site/src/practice-site';
import { chromiumPath } from '../scripts/chromium-path.mjs';
import { desktopContentSecurityPolicy } from '../src/main/app-scheme/content-security-policy';
import type { Figure } from './kit/figure';

declare const databasePage: DatabasePage;

const MESSAGES = 100_000;
const SHORT_CHAT = 200;
/**
 * An odd number, so that the sorted times have a true middle: 9 >> 1 is 4, the fifth of nine.
 */
const CHANGES = 9;

/** How long the local database takes to open, to be filled and to report changes, in milliseconds. */
export default async function benchLocalDatabase(): Promise<Figure[]> {
  const site = await startPracticeSite({ data: largeWorkspace() });
  const windows = await createDatabaseWindows({
    chromium: chromiumPath(),
    policy: desktopContentSecurityPolicy(site.address),
  });
  try {
    const device = await windows.newDevice({ onDisk: true });
    const signedIn = {
      site: site.address,
      person: 'lin',
      token: site.tokens.signIn('lin').access_token,
    };
    const page = await device.open(signedIn);
    // This has to come before anything else opens the database on this device, or it would no
    // longer be a first open.
    const firstOpen = await page.evaluate(timedOpen);

    // The function is sent to the page as text and cannot see this file's constants, so the
    // expected length of the short chat goes in as an argument.
    const { listed, shown, synced } = await page.evaluate(async (messages) => {
      const start = performance.now();
      const elapsed = () => performance.now() - start;
      const database = await databasePage.store.openLocal();
      const rows = async (sql: string) => (await database.getAll(sql)).length;
      // Connecting is not awaited, because the list and the chat are timed while the sync is still
      // going on.
      void databasePage.store.connect('lin');
      // The time is taken in `then`, at the moment the sync ends. Awaiting this promise last
      // therefore does not add the later steps to it.
      const whole = database.waitForFirstSync().then(elapsed);

      // The list counts as there once one conversation can be read. Polling can make this time
      // about 50 ms too long.
      while ((await rows('SELECT id FROM chat_conversations')) === 0)
        await new Promise((resolve) => setTimeout(resolve, 50));
      const listed = elapsed();
      // The short chat gets a subscription of its own. Its time runs from the same start as the
      // list's, so it includes the wait for the list.
      const opened = await databasePage.subscribeConversationMessages(database, 'c2');
      await opened.waitForFirstSync();
      if ((await rows("SELECT id FROM chat_messages WHERE conversation_id = 'c2'")) !== messages)
        throw new Error('The open chat is not whole.');
      return { listed, shown: elapsed(), synced: await whole };
    }, SHORT_CHAT);
    const { count } = await page.evaluate(() =>
      databasePage.store.powerSync()!.get<{ count: number }>('SELECT COUNT(*) AS count FROM chat_messages'),
    );
    // A sync that stopped early would look fast, so the figures count only if all 100,200 rows are
    // there.
    if (count !== MESSAGES + SHORT_CHAT) throw new Error(`Only ${count} rows arrived.`);

    const changes: number[] = [];
    for (let change = 0; change < CHANGES; change++) {
      await page.evaluate(() => {
        const database = databasePage.store.powerSync()!;
        // The listener is set up before the site changes the row, so that the report cannot come
        // too early to be noticed.
        const changeReported = new Promise<number>((resolve) => {
          const stop = database.onChange(
            {
              onChange() {
                // Stops listening after the first report, so that each round has its own listener
                // and none is left over.
                stop();
                resolve(Date.now());
              },
            },
            { tables: ['chat_messages'], throttleMs: 50 },
          );
        });
        // The promise is kept on the global object instead of being returned. `evaluate` would
        // wait for a returned promise, and the change that settles it is made only afterwards.
        Object.assign(globalThis, { changeReported });
      });
      // Uses `Date.now()` because the two moments are taken in different processes, where
      // `performance.now()` counts from different origins.
      const changedAt = Date.now();
      // The round's number is part of the text, so each patch really changes the content.
      site.tables.chat_messages.patch(messageId(0), { content: `改過 ${change} 次` });
      const receivedAt = await page.evaluate(
        () => (globalThis as unknown as { changeReported: Promise<number> }).changeReported,
      );
      changes.push(receivedAt - changedAt);
    }

    const written = await page.evaluate(async () => {
      const database = databasePage.store.powerSync()!;
      // Creating the table is left out of the time. The insert then copies all messages in a
      // single statement.
      await database.execute('CREATE TABLE written (id TEXT PRIMARY KEY, data TEXT)');
      const start = performance.now();
      await database.execute(
        "INSERT INTO written SELECT id, json_object('chat', conversation_id, 'content', content, 'at', created_at) FROM chat_messages",
      );
      return performance.now() - start;
    });

    const newest = await page.evaluate(async () => {
      const start = performance.now();
      await databasePage.store
        .powerSync()!
        .getAll('SELECT * FROM chat_messages WHERE conversation_id = ? ORDER BY created_at DESC LIMIT 50', [
          'c1',
        ]);
      return performance.now() - start;
    });
    // The first page is still open here, and the device already holds the synced data.
    const secondWindow = await (await device.open(signedIn)).evaluate(timedOpen);

    const open: Figure = { name: 'the first open', value: firstOpen, unit: 'ms' };
    const comparedToOpen = (name: string, value: number, most?: number): Figure => ({
      name,
      value,
      unit: 'ms',
      against: open,
      most,
    });
    const rows = `${MESSAGES.toLocaleString('en')} rows`;
    const write: Figure = { name: `writing ${rows} into the database`, value: written, unit: 'ms' };
    return [
      write,
      { name: `the first sync of ${rows}`, value: synced, unit: 'ms', against: write, most: 14 },
      open,
      comparedToOpen('the chat list after the first open', listed, 3),
      comparedToOpen('a chat that is opened after the chat list', shown, 3),
      comparedToOpen('a change on the site reaching the page', changes.sort((a, b) => a - b)[CHANGES >> 1]!),
      comparedToOpen('reading the newest 50 messages', newest),
      comparedToOpen("a second window's open", secondWindow),
    ];
  } finally {
    await windows.close();
    await site.close();
  }
}

/**
 * Runs in the page, so it may use nothing from this module. The global `databasePage` is there in
 * each window.
 */
const timedOpen = async () => {
  const start = performance.now();
  await databasePage.store.openFor('lin');
  return performance.now() - start;
};

/** The ids are in no order, like those of the site. That is what makes a first sync slow. */
const messageId = (index: number) => {
  // The same index gives the same id each time, which lets the benchmark patch message 0 later.
  // The 32 hex digits are split after 8, 12, 16 and 20, and the last 12 stay together, in the
  // shape of a UUID.
  const random = createHash('md5').update(String(index)).digest('hex');
  return random.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
};

function largeWorkspace() {
  // Messages are one second apart from a fixed start, so their order by time follows the index
  // even though their ids do not. The short chat's messages are all later than the long one's.
  const start = Date.UTC(2026, 0, 1);
  const chats = ['c1', 'c2'];
  return {
    chat_conversations: chats.map((id) => ({ id, type: 'internal', title: '木作' })),
    chat_conversation_participants: chats.map((id) => ({
      id: `${id}-lin`,
      conversation_id: id,
      participant_type: 'App\\User\\User',
      participant_id: 'lin',
    })),
    chat_messages: Array.from({ length: MESSAGES + SHORT_CHAT }, (_, index) => ({
      id: messageId(index),
      conversation_id: index < MESSAGES ? 'c1' : 'c2',
      sender_type: 'App\\User\\User',
      sender_id: 'chen',
      type: 'text',
      content: `第 ${index} 則訊息：木作的報價單已經放進專案文件，請看一下第三頁。`,
      created_at: new Date(start + index * 1000).toISOString(),
      updated_at: new Date(start + index * 1000).toISOString(),
    })),
  };
}
