import type { Page } from 'playwright-core';
import { mediansOf, type Figure } from './figure';
import type { createListPage } from './list-page';
import { processorTimeOf } from './processor-time';
import { withBuiltPage } from './with-built-page';

type Acts = Record<string, (times: number) => Promise<unknown>>;
declare const listPage: ReturnType<typeof createListPage> & Acts;

export interface LongListBench {
  /** The page's folder in `bench/kit`. Its global `listPage` comes from `createListPage`, with functions of its own. */
  folder: string;
  /** What the rows of the list are called in the figures. */
  things: string;
  few: number;
  many: number;
  acts: readonly { act: string; name: string; times: number; most: number }[];
  /** How many times longer it may take to add a batch of rows to the long list. */
  addBatchMost: number;
  /** How many times as many DOM nodes the page may have as with the short list. */
  nodesMost?: number;
  /** Further measurements, which are made after the others. */
  last?(few: Page, many: Page): Promise<Figure[]>;
}

/** Compares a list with many rows to one with few. The rows are passed to the page, not read from a site. */
export function benchLongList(bench: LongListBench): Promise<Figure[]> {
  const { folder, things, acts, addBatchMost, nodesMost, last } = bench;
  const compare = (name: string, unit: Figure['unit'], most: number, few: number, many: number) => {
    const named = (count: number) => `${name}, ${count.toLocaleString('en')} ${things}`;
    const against: Figure = { name: named(bench.few), value: few, unit };
    return [against, { name: named(bench.many), value: many, unit, against, most }];
  };
  return withBuiltPage(folder, async (openPage) => {
    const pages = [await openPage(), await openPage()] as const;
    const few = await openList(pages[0], bench.few);
    const many = await openList(pages[1], bench.many);
    const figures: Figure[] = [];
    if (nodesMost)
      figures.push(...compare('nodes', 'nodes', nodesMost, await few.nodes(), await many.nodes()));
    for (const { act, name, times, most } of acts) {
      const us = await mediansOf({ few: () => few.costOf(act, times), many: () => many.costOf(act, times) });
      figures.push(...compare(name, 'µs', most, us.few, us.many));
    }
    const added = await mediansOf({ few: few.addBatch, many: many.addBatch });
    figures.push(...compare('adding a batch', 'µs', addBatchMost, added.few, added.many));
    return [...figures, ...((await last?.(...pages)) ?? [])];
  });
}

async function openList(page: Page, count: number) {
  const processorTime = await processorTimeOf(page);
  const costOf = async (act: () => Promise<unknown>, times: number) => {
    const before = await processorTime();
    await act();
    return ((await processorTime()) - before) / times;
  };
  const reopen = () => page.evaluate((rows) => listPage.open(rows), count);
  await reopen();

  return {
    nodes: () => page.evaluate(() => listPage.nodes()),
    costOf: (act: string, times: number) =>
      costOf(() => page.evaluate(([name, each]) => listPage[name]!(each), [act, times] as const), times),
    async addBatch() {
      await reopen();
      await page.evaluate(() => listPage.prepareBatches(3));
      return costOf(() => page.evaluate(() => listPage.addBatches()), 3);
    },
  };
}
