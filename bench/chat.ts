import { USER_PARTICIPANT_TYPE } from '@velmora/core/conversation/sender-types';
import { setTimeout as pause } from 'node:timers/promises';
import { chatIdOf, chatTitleOf, messageIdOf, startChatSite } from './kit/chat-site';
import { mediansOf, type Figure } from './kit/figure';
import { markingScript, momentOf, timeUntil, type Sight } from './kit/marks';
import { openProgram } from './kit/open-program';

const ROWS = '[aria-label=對話列表] button';
const LIST = '[data-test=message-list-scroll]';
/** A pause for marking a chat as read and for the sync, which would slow the next measurement. */
const SETTLE_MS = 700;

type Chat = Awaited<ReturnType<typeof openChat>>;
type Measure = (chat: Chat) => Promise<number>;

/**
 * Measures the conversation app in the built program, from a press or a message of the site until the screen shows it.
 * One workspace is small, and the other as large as those of busy companies.
 */
export default async function benchChat(): Promise<Figure[]> {
  const [small, large] = [await openChat(lengthsOf(10, 100)), await openChat(lengthsOf(3000, 60_000))];
  const compareChats = comparing(small, '10 chats', large, '3,000 chats');
  const compare = comparing(small, '100 messages', large, '60,000 messages');
  // Each message is for the last chat of the list, which then moves up past all the others.
  let turn = 0;
  const liftLastRow: Measure = (chat) => chat.receive(chat.count - 1 - (turn++ >> 1), ROWS);
  try {
    return [
      ...(await compareChats('entering the app', 1.5, 5, (chat) => chat.enter())),
      ...(await compare('opening', 1.5, 7, async (chat) => (await chat.open(1), chat.open(0)))),
      ...(await compare('from a letter to its paint', 1.5, 9, (chat) => chat.press('x'))),
      ...(await compare('from Backspace to its paint', 1.5, 9, (chat) => chat.press('Backspace'))),
      ...(await compare('a new message', 1.5, 9, (chat) => chat.receive(0, LIST))),
      ...(await compare('a message of their own', 1.5, 9, (chat) => chat.send())),
      ...(await compare('a frame while scrolling', 1.2, 5, (chat) => chat.scroll())),
      ...(await compareChats('a message in the sidebar', 1.5, 9, liftLastRow)),
      {
        name: 'redrawn by one message, of 3,000 chats',
        value: await large.rowsRedrawnBy(() => large.receive(2000, ROWS)),
        unit: 'rows',
        most: 1,
      },
      { name: "the page's heap, 60,000 messages", value: await large.heap(), unit: 'kB', most: 600_000 },
      ...(await compare('leaving', 1.5, 5, async (chat) => {
        const ms = await chat.open(1);
        await chat.open(0);
        return ms;
      })),
    ];
  } finally {
    await Promise.all([small.close(), large.close()]);
  }
}

/** The number of messages in each chat, of which the first is long. */
const lengthsOf = (chats: number, messages: number) => [messages, ...Array<number>(chats - 1).fill(5)];

function comparing(small: Chat, smallName: string, large: Chat, largeName: string) {
  return async (name: string, most: number, rounds: number, measure: Measure): Promise<Figure[]> => {
    const ms = await mediansOf({ small: () => measure(small), large: () => measure(large) }, rounds);
    const against: Figure = { name: `${name}, ${smallName}`, value: ms.small, unit: 'ms' };
    return [against, { name: `${name}, ${largeName}`, value: ms.large, unit: 'ms', against, most }];
  };
}

async function openChat(lengths: number[]) {
  const site = await startChatSite(lengths);
  const program = await openProgram({ site });
  const { page } = program;
  const enterApp = (name: string) => page.getByRole('link', { name, exact: true }).click();
  /** Several rows that are far from the view are replaced by one element, which has their number in `data-far`. */
  const waitForRows = (rows: string, count: number) =>
    page.waitForFunction(
      ([selector, all]) => {
        const drawn = [...document.querySelectorAll<HTMLElement>(selector)];
        return drawn.reduce((sum, { dataset }) => sum + Number(dataset.far ?? 1), 0) >= all;
      },
      [rows, count] as const,
      { timeout: 300_000, polling: 500 },
    );
  await enterApp('對話');
  await waitForRows('[aria-label=對話列表] > li', lengths.length);
  await page.locator(ROWS, { hasText: chatTitleOf(0) }).click();
  await waitForRows(`${LIST} :is([data-row-id], [data-far])`, lengths[0]!);

  /** The newest message of each chat. Those above it may be too far from the view to be drawn. */
  const newest = lengths.map((length, place): Sight => ({
    selector: `[data-message-id="${messageIdOf(place, length - 1)}"]`,
  }));

  const chat = {
    count: lengths.length,

    async enter() {
      await enterApp('看板');
      await pause(SETTLE_MS);
      const ms = await timeUntil(page, { selector: ROWS }, () => enterApp('對話'));
      await pause(SETTLE_MS);
      return ms;
    },

    async open(place: number) {
      const ms = await timeUntil(page, newest[place]!, () =>
        page.locator(ROWS, { hasText: chatTitleOf(place) }).click(),
      );
      await pause(SETTLE_MS);
      return ms;
    },

    async receive(place: number, selector: string) {
      const content = crypto.randomUUID();
      newest[place] = { selector: `[data-message-id="${content}"]`, text: content };
      await page.evaluate(
        markingScript(content, selector === LIST ? newest[place] : { selector, text: content }),
      );
      site.sync.hold();
      site.services.chat.post({
        id: content,
        conversationId: chatIdOf(place),
        senderType: USER_PARTICIPANT_TYPE,
        senderId: 'chen',
        content,
      });
      // The practice site needs longer for a large workspace, which says nothing about the program.
      site.sync.release();
      const sentAt = Date.now();
      const ms = (await momentOf(page, content)) - sentAt;
      await pause(SETTLE_MS);
      return ms;
    },

    /** The mean of some key presses, each until the end of the next frame. */
    async press(key: string) {
      const box = await page.waitForSelector('textarea');
      await box.fill('the quick brown fox jumps over the lazy dog');
      const keyTimes = await box.evaluateHandle((element) => {
        const times: number[] = [];
        element.onkeydown = ({ timeStamp }) =>
          requestAnimationFrame(() => setTimeout(() => times.push(performance.now() - timeStamp)));
        return times;
      });
      for (let count = 0; count < 20; count++) {
        await page.keyboard.press(key);
        await pause(60);
      }
      await box.fill('');
      return keyTimes.evaluate((times) => times.reduce((sum, ms) => sum + ms) / times.length);
    },

    async send() {
      const words = crypto.randomUUID();
      await page.locator('textarea').fill(words);
      newest[0] = { selector: '[data-message-id]', text: words };
      const ms = await timeUntil(page, newest[0], () => page.keyboard.press('Enter'));
      await pause(SETTLE_MS);
      return ms;
    },

    async heap() {
      const session = await page.context().newCDPSession(page);
      await session.send('HeapProfiler.collectGarbage');
      return (await session.send('Runtime.getHeapUsage')).usedSize / 1000;
    },

    /** The mean frame of a scroll upwards from the end. */
    scroll: () =>
      page.evaluate(async (selector) => {
        const FRAMES = 90;
        const list = document.querySelector(selector)!;
        const frame = () => new Promise(requestAnimationFrame);
        list.scrollTop = list.scrollHeight;
        await frame();
        const start = performance.now();
        for (let count = 0; count < FRAMES; count++) {
          list.scrollTop -= 60;
          await frame();
        }
        return (performance.now() - start) / FRAMES;
      }, LIST),

    /** React hands an element a new props object whenever it draws it, even if nothing in it changes. */
    async rowsRedrawnBy(act: () => Promise<unknown>) {
      const readProps = () =>
        page.evaluateHandle((selector) => {
          const propsOf = (row: Element) =>
            Object.entries(row).find(([key]) => key.startsWith('__reactProps'))![1] as unknown;
          return [...document.querySelectorAll(selector)].map(propsOf);
        }, ROWS);
      const before = await readProps();
      await act();
      return (await readProps()).evaluate(
        (now, earlier) => now.filter((props) => !earlier.includes(props)).length,
        before,
      );
    },

    async close() {
      await program.close();
      await site.close();
    },
  };
  // The sync sends everything in order, so once a new message is shown, nothing older is on its way any more.
  await chat.receive(0, LIST);
  return chat;
}
