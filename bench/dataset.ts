import type { Page } from 'playwright-core';
import type { DatasetPage } from './kit/dataset/dataset-page';
import { mediansOf, type Figure } from './kit/figure';
import { withBuiltPage } from './kit/with-built-page';

declare const datasetPage: DatasetPage;

const FEW = 100;
const MANY = 10_000;

const ACTS = [
  { act: 'scroll', name: 'a frame while scrolling', times: 60, most: 1.5 },
  { act: 'openCell', name: 'opening a cell', times: 10, most: 2 },
  { act: 'type', name: 'a key in a cell', times: 30, most: 2 },
  { act: 'tick', name: 'a tick', times: 20, most: 2 },
  { act: 'dragEdge', name: "a frame of a column edge's drag", times: 20, most: 2 },
] as const;

/** What the grid of the 資料集 costs with many rows in hand against few. The rows are handed in, not read. */
export default function benchDataset(): Promise<Figure[]> {
  return withBuiltPage('dataset', async (openPage) => {
    const pages = {
      few: await openGrid(await openPage(), FEW),
      many: await openGrid(await openPage(), MANY),
    };
    const figures: Figure[] = [];
    const compare = (name: string, unit: Figure['unit'], most: number, few: number, many: number) => {
      const against: Figure = { name: `${name}, ${FEW} rows`, value: few, unit };
      figures.push(against, { name: `${name}, 10,000 rows`, value: many, unit, against, most });
    };

    compare('nodes', 'nodes', 1.5, await pages.few.nodes(), await pages.many.nodes());
    for (const { act, name, times, most } of ACTS) {
      const costOf = (grid: typeof pages.few) => () => grid.costOf(act, times);
      const us = await mediansOf({ few: costOf(pages.few), many: costOf(pages.many) });
      compare(name, 'µs', most, us.few, us.many);
    }
    const landed = await mediansOf({ few: pages.few.landing, many: pages.many.landing });
    compare('the landing of a batch', 'µs', 1.5, landed.few, landed.many);
    return figures;
  });
}

async function openGrid(page: Page, count: number) {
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
  const reopen = () => page.evaluate((rows) => datasetPage.open(rows), count);
  await reopen();

  return {
    nodes: () => page.evaluate(() => datasetPage.nodes()),
    costOf: (act: (typeof ACTS)[number]['act'], times: number) =>
      costOf(() => page.evaluate(([name, each]) => datasetPage[name](each), [act, times] as const), times),
    async landing() {
      await reopen();
      await page.evaluate(() => datasetPage.prepareBatches(3));
      return costOf(() => page.evaluate(() => datasetPage.land()), 3);
    },
  };
}
