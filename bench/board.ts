import type { Page } from 'playwright-core';
import type { BoardPage } from './kit/board/board-page';
import { mediansOf, type Figure } from './kit/figure';
import { withBuiltPage } from './kit/with-built-page';

declare const boardPage: BoardPage;

const FEW = 100;
const MANY = 2000;

const ACTS = [
  { act: 'scroll', name: 'a frame while scrolling', times: 60, most: 2 },
  { act: 'save', name: 'a save of one card', times: 10, most: 2.5 },
  { act: 'dragSidebar', name: "a frame of the sidebar's drag", times: 20, most: 2.5 },
] as const;

/** What the packed cards of the 看板 cost with many in hand against few. The rows are handed in, not read. */
export default function benchBoard(): Promise<Figure[]> {
  return withBuiltPage('board', async (openPage) => {
    const pages = {
      few: await openCards(await openPage(), FEW),
      many: await openCards(await openPage(), MANY),
    };
    const figures: Figure[] = [];
    const compare = (name: string, unit: Figure['unit'], most: number, few: number, many: number) => {
      const against: Figure = { name: `${name}, ${FEW} cards`, value: few, unit };
      figures.push(against, { name: `${name}, 2,000 cards`, value: many, unit, against, most });
    };

    for (const { act, name, times, most } of ACTS) {
      const costOf = (cards: typeof pages.few) => () => cards.costOf(act, times);
      const us = await mediansOf({ few: costOf(pages.few), many: costOf(pages.many) });
      compare(name, 'µs', most, us.few, us.many);
    }
    const landed = await mediansOf({ few: pages.few.landing, many: pages.many.landing });
    compare('the landing of a batch', 'µs', 2, landed.few, landed.many);
    const jump = Math.max(await pages.few.jump(), await pages.many.jump());
    figures.push({ name: 'the jump of a card in view as a batch lands', value: jump, unit: 'px', most: 0 });
    return figures;
  });
}

async function openCards(page: Page, count: number) {
  const client = await page.context().newCDPSession(page);
  // The processor's time, which other programs on the machine do not lengthen.
  await client.send('Performance.enable', { timeDomain: 'threadTicks' });
  const busyMicroseconds = async () => {
    const { metrics } = await client.send('Performance.getMetrics');
    return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1e6;
  };
  const costOf = async (act: () => Promise<unknown>, times: number) => {
    const before = await busyMicroseconds();
    await act();
    return ((await busyMicroseconds()) - before) / times;
  };
  const reopen = () => page.evaluate((rows) => boardPage.open(rows), count);
  await reopen();

  return {
    costOf: (act: (typeof ACTS)[number]['act'], times: number) =>
      costOf(() => page.evaluate(([name, each]) => boardPage[name](each), [act, times] as const), times),
    async landing() {
      await reopen();
      await page.evaluate(() => boardPage.prepareBatches(3));
      return costOf(() => page.evaluate(() => boardPage.land()), 3);
    },
    jump: () => page.evaluate(() => boardPage.jump()),
  };
}
