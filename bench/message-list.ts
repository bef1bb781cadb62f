import { mediansOf, type Figure } from './kit/figure';
import type { MessageListPage } from './kit/message-list/message-list-page';
import { withBuiltPage } from './kit/with-built-page';

declare const messageListPage: MessageListPage;

/** A letter takes only a millisecond or two, so half a millisecond of chance counts much in its ratio. */
const ACTS = [
  { act: 'type', name: 'a letter in the box', most: 2 },
  { act: 'erase', name: 'Backspace in the box', most: 2 },
  { act: 'scroll', name: 'a frame while scrolling', most: 1.2 },
  { act: 'receive', name: 'a new message', most: 2 },
  { act: 'stream', name: 'a word of a streaming reply', most: 2 },
] as const;

/**
 * Compares drawing in a long conversation to a short one. The messages are passed to the page, not read from a site.
 */
export default function benchMessageList(): Promise<Figure[]> {
  return withBuiltPage('message-list', async (openPage) => {
    const [short, long] = [await openPage(), await openPage()];
    const open = (page: typeof short, count: number) =>
      page.evaluate((each) => messageListPage.open(each), count);

    const figures = await compare(
      'opening',
      3,
      () => open(short, 100),
      () => open(long, 60_000),
    );
    for (const { act, name, most } of ACTS) {
      const on = (page: typeof short) => () => page.evaluate((each) => messageListPage[each](), act);
      figures.push(...(await compare(name, most, on(short), on(long))));
    }
    return figures;
  });
}

async function compare(
  name: string,
  most: number,
  short: () => Promise<number>,
  long: () => Promise<number>,
): Promise<Figure[]> {
  const ms = await mediansOf({ short, long });
  const against: Figure = { name: `${name}, 100 messages`, value: ms.short, unit: 'ms' };
  return [against, { name: `${name}, 60,000 messages`, value: ms.long, unit: 'ms', against, most }];
}
