/*
 * Times how long a page takes to read conversations of 100, 10,000 and 40,000 messages from its
 * local database. The chats are planted on a practice site first, then one page syncs them
 * completely, and only after that are reads timed, so that no sync is part of a figure. Each
 * timing runs inside the page and returns milliseconds. The results are set against reading the
 * newest messages of the short chat.
 */
import { USER_PARTICIPANT_TYPE } from '@velmora/core/conversation/sender-types';
import type { DatabasePage } from '@velmora/test-kit/database-windows/database-page';
import { createDatabaseWindows } from '@velmora/test-kit/database-windows/database-windows';
import { startPracticeSite, type PracticeSite } from '../practice-site/src/practice-site';
import { chromiumPath } from '../scripts/chromium-path.mjs';
import { desktopContentSecurityPolicy } from '../src/main/app-scheme/content-security-policy';
import { mediansOf, type Figure } from './kit/figure';

declare const databasePage: DatabasePage;

/**
 * The keys are also the ids of the planted conversations, and `reading` accepts no others.
 */
const LENGTHS = { short: 100, long: 10_000, longest: 40_000 };

/** Compares reading long conversations to a short one, in the local database alone and without drawing. */
export default async function benchMessageReads(): Promise<Figure[]> {
  const site = await startPracticeSite();
  // The chats are planted before the page connects, so the first sync brings them all.
  for (const [id, length] of Object.entries(LENGTHS)) plantChat(site, id, length);
  const windows = await createDatabaseWindows({
    chromium: chromiumPath(),
    policy: desktopContentSecurityPolicy(site.address),
  });
  try {
    const device = await windows.newDevice({ onDisk: true });
    const page = await device.open({
      site: site.address,
      person: 'lin',
      token: site.tokens.signIn('lin').access_token,
    });
    // The store must be open before the chat connects. Waiting for the first sync keeps arriving
    // rows from slowing the reads.
    await page.evaluate(async () => {
      await databasePage.store.openFor('lin');
      await databasePage.chat.connect();
      await databasePage.store.powerSync()!.waitForFirstSync();
    });

    // Returns a function that does one fresh timing per call, so that `mediansOf` can repeat it.
    const reading = (id: keyof typeof LENGTHS, moment: Moment) => () =>
      page.evaluate(timeRead, { id, moment });
    const ms = await mediansOf({
      short: reading('short', 'newest'),
      newest: reading('long', 'newest'),
      all: reading('long', 'all'),
      again: reading('long', 'again'),
      newestOfLongest: reading('longest', 'newest'),
      allOfLongest: reading('longest', 'all'),
      list: () => page.evaluate(timeList),
    });
    const short: Figure = { name: 'reading 100 messages', value: ms.short, unit: 'ms' };
    const comparedToShort = (name: string, value: number, most?: number): Figure => ({
      name,
      value,
      unit: 'ms',
      against: short,
      most,
    });
    return [
      short,
      comparedToShort('the newest of 10,000', ms.newest, 2),
      comparedToShort('all 10,000', ms.all),
      comparedToShort('all 10,000 again, unchanged', ms.again),
      comparedToShort('the newest of 40,000', ms.newestOfLongest, 2),
      comparedToShort('all 40,000', ms.allOfLongest),
      comparedToShort('the list of these conversations', ms.list),
    ];
  } finally {
    await windows.close();
    await site.close();
  }
}

type Moment = 'newest' | 'all' | 'again';

/**
 * Runs in the page and takes one object, since `evaluate` passes on a single argument.
 */
async function timeRead({ id, moment }: { id: string; moment: Moment }): Promise<number> {
  const queries = databasePage.chat.queryBuilder();
  const history = databasePage.createMessageHistory(id, 'lin');
  // The untimed read goes through the same history object, so the timed one repeats it. In the
  // other cases the history is new and has read nothing yet.
  if (moment === 'again') await history.read(queries);
  const start = performance.now();
  let newestAt: number | undefined;
  // The whole read is awaited even when just the newest messages are timed. Otherwise its
  // remainder would run on into the next measurement.
  await history.read(queries, { onRecent: () => (newestAt = performance.now()) });
  // If a read starts at 100, reports its newest messages at 130 and ends at 400, `newest` gives 30
  // and the other moments give 300. Without a report, `newest` also falls back to the full time.
  return ((moment === 'newest' && newestAt) || performance.now()) - start;
}

async function timeList(): Promise<number> {
  const start = performance.now();
  await databasePage.readConversations(databasePage.chat.queryBuilder(), 'lin');
  return performance.now() - start;
}

/** Every twentieth message has a reply. All but the last few have been read. */
function plantChat({ tables, ago }: PracticeSite, id: string, length: number): void {
  tables.chat_conversations.put({ id, type: 'internal' });
  // Both people have read up to `ago(5)`. The last four messages are at `ago(4)` to `ago(1)`, and
  // so come after that.
  for (const person of ['lin', 'chen']) {
    tables.chat_conversation_participants.add({
      conversation_id: id,
      participant_type: USER_PARTICIPANT_TYPE,
      participant_id: person,
      last_read_at: ago(5),
    });
  }
  for (let index = 0; index < length; index++) {
    // The argument falls as the index rises, so messages are added from oldest to newest, and the
    // last one is at `ago(1)`.
    const time = ago(length - index);
    const row = {
      conversation_id: id,
      sender_type: USER_PARTICIPANT_TYPE,
      sender_id: 'chen',
      content: `第 ${index} 則訊息：木作的報價單已經放進專案文件，請看一下第三頁。`,
      created_at: time,
      updated_at: time,
    };
    const message = tables.chat_messages.add(row);
    // Replies come on top of the given length: a chat of 100 gets 5 of them, for indexes 0, 20,
    // 40, 60 and 80, and so holds 105 rows. A reply has the same time as its parent.
    if (index % 20 === 0) tables.chat_messages.add({ ...row, parent_id: message.id });
  }
}
