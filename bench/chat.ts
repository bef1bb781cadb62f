import { USER_PARTICIPANT_TYPE } from '@velmora/core/conversation/sender-types';
import { setTimeout as pause } from 'node:timers/promises';
import { chatIdOf, chatTitleOf, messageIdOf, startChatSite } from './kit/chat-site';
import { mediansOf, type Figure } from './kit/figure';
import { markingScript, momentOf, timeUntil } from './kit/marks';
import { openProgram } from './kit/open-program';

const ROWS = '[aria-label=對話列表] button';
const LIST = '[data-test=message-list-scroll]';
/** A pause for marking a chat as read and for the sync, which would slow the next measurement. */
const SETTLE_MS = 700;

type Chat = Awaited<ReturnType<typeof openChat>>;
type Measure = (chat: Chat) => Promise<number>;

/**
 * Measures the conversation app in the built program, from a press or a message of the site until the screen shows it.
 */
export default async function benchChat(): Promise<Figure[]> {
  return [...(await longConversation()), ...(await manyConversations()), await hugeConversation()];
}

async function longConversation(): Promise<Figure[]> {
  const [small, large] = [await openChat([100, 5]), await openChat([10_000, 5])];
  const compare = comparing(small, '100 messages', large, '10,000 messages');
  try {
    const figures = await compare('opening', 3, 7, async (chat) => (await chat.open(1), chat.open(0)));
    // The older messages are drawn while the page is idle. The rest is measured with all of them on the page.
    await large.page.waitForSelector(`[data-message-id=${messageIdOf(0, 0)}]`, {
      state: 'attached',
      timeout: 120_000,
    });
    figures.push(
      ...(await compare('from a keystroke to its paint', 1.2, 9, (chat) => chat.type())),
      ...(await compare('a new message', 2, 9, (chat) => chat.receive(0, LIST))),
      ...(await compare('a frame while scrolling', 1.2, 5, (chat) => chat.scroll())),
    );
    const leaving: Figure = { name: 'leaving 100 messages', value: await small.open(1), unit: 'ms' };
    return [
      ...figures,
      leaving,
      { name: 'leaving 10,000 messages', value: await large.open(1), unit: 'ms', against: leaving },
    ];
  } finally {
    await Promise.all([small.close(), large.close()]);
  }
}

async function manyConversations(): Promise<Figure[]> {
  const [small, large] = [
    await openChat(Array<number>(10).fill(20)),
    await openChat(Array<number>(400).fill(20)),
  ];
  try {
    await Promise.all([small.open(0), large.open(0)]);
    // Each message is for the last chat of the list, which then moves up past all the others.
    let turn = 0;
    const liftLastRow: Measure = (chat) => chat.receive(chat.count - 1 - (turn++ >> 1), ROWS);
    const figures = await comparing(small, '10 rows', large, '400 rows')(
      'a message in the sidebar',
      2,
      9,
      liftLastRow,
    );
    const redrawn = await large.rowsRedrawnBy(() => large.receive(200, ROWS));
    return [...figures, { name: 'redrawn by one message, of 400', value: redrawn, unit: 'rows', most: 1 }];
  } finally {
    await Promise.all([small.close(), large.close()]);
  }
}

async function hugeConversation(): Promise<Figure> {
  const chat = await openChat([40_000, 5]);
  try {
    await chat.open(1);
    return { name: 'opening, 40,000 messages', value: await chat.open(0), unit: 'ms' };
  } finally {
    await chat.close();
  }
}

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
  await page.getByRole('link', { name: '對話', exact: true }).click();
  await page
    .locator(ROWS)
    .nth(lengths.length - 1)
    .waitFor({ state: 'attached', timeout: 120_000 });

  return {
    page,
    count: lengths.length,

    async open(place: number) {
      const newest = { selector: `[data-message-id=${messageIdOf(place, lengths[place]! - 1)}]` };
      const ms = await timeUntil(page, newest, () =>
        page.locator(ROWS, { hasText: chatTitleOf(place) }).click(),
      );
      await pause(SETTLE_MS);
      return ms;
    },

    async receive(place: number, selector: string) {
      const content = crypto.randomUUID();
      await page.evaluate(
        markingScript(content, {
          selector: selector === LIST ? `[data-message-id="${content}"]` : selector,
          text: content,
        }),
      );
      const sentAt = Date.now();
      site.services.chat.post({
        id: content,
        conversationId: chatIdOf(place),
        senderType: USER_PARTICIPANT_TYPE,
        senderId: 'chen',
        content,
      });
      const ms = (await momentOf(page, content)) - sentAt;
      await pause(SETTLE_MS);
      return ms;
    },

    /** The mean of some keys, each from its press to the end of the next frame. */
    async type() {
      const box = await page.waitForSelector('textarea');
      await box.fill('');
      const keyTimes = await box.evaluateHandle((element) => {
        const times: number[] = [];
        element.onkeydown = ({ timeStamp }) =>
          requestAnimationFrame(() => setTimeout(() => times.push(performance.now() - timeStamp)));
        return times;
      });
      await page.keyboard.type('the quick brown fox jumps', { delay: 60 });
      return keyTimes.evaluate((times) => times.reduce((sum, ms) => sum + ms) / times.length);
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
}
