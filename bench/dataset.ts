/*
 * Runs the shared long-list benchmark on grids of 100 and 10,000 rows, and adds a comparison by
 * width instead of length. The width part works on a single page, where it opens tables with
 * different numbers of fields and divides the processor time by the number of repeats.
 */
import { benchLongList } from './kit/bench-long-list';
import type { Page } from 'playwright-core';
import type { DatasetPage } from './kit/dataset/dataset-page';
import { mediansOf, type Figure } from './kit/figure';
import { processorTimeOf } from './kit/processor-time';

/**
 * Exists only in the browser page: the callbacks given to `evaluate` run there, not in Node.
 */
declare const listPage: DatasetPage;

/** Compares a grid of the 資料集 with many rows to one with few. */
export default function benchDataset(): Promise<Figure[]> {
  return benchLongList({
    folder: 'dataset',
    things: 'rows',
    few: 100,
    many: 10_000,
    acts: [
      { act: 'scroll', name: 'a frame while scrolling', times: 60, most: 1.5 },
      { act: 'openCell', name: 'opening a cell', times: 10, most: 2 },
      { act: 'type', name: 'a keystroke in a cell', times: 30, most: 2 },
      { act: 'tick', name: 'a tick', times: 20, most: 2 },
      { act: 'dragEdge', name: "a frame of a column edge's drag", times: 20, most: 2 },
    ],
    addBatchMost: 1.5,
    nodesMost: 1.5,
    last: compareWidths,
  });
}

const MANY_FIELDS = 120;

/** Compares a table with many fields to one with few. */
async function compareWidths(page: Page): Promise<Figure[]> {
  const processorTime = await processorTimeOf(page);
  const costOf = (fields: number, act: 'openFields' | 'scrollSideways', times: number) => async () => {
    // Both widths share this page, so a table of the right width is opened again before each
    // scroll. This comes before the clock is read, so that opening does not count as scrolling.
    // `openFields` needs no such step, since opening is what it measures.
    if (act === 'scrollSideways') await page.evaluate((count) => listPage.openFields(count, 1), fields);
    const before = await processorTime();
    await page.evaluate(([name, count, each]) => listPage[name](count, each), [act, fields, times] as const);
    // For 40 frames that took 80,000 µs together, this gives 2,000 µs a frame.
    return ((await processorTime()) - before) / times;
  };
  const figures: Figure[] = [];
  // A table of 11 fields is hardly wider than the window, so it cannot scroll.
  for (const [act, name, times, fewFields] of [
    ['openFields', 'opening', 2, 11],
    ['scrollSideways', 'a frame while scrolling sideways', 40, 30],
  ] as const) {
    const us = await mediansOf({
      few: costOf(fewFields, act, times),
      many: costOf(MANY_FIELDS, act, times),
    });
    const against: Figure = { name: `${name}, ${fewFields} fields`, value: us.few, unit: 'µs' };
    figures.push(against, {
      name: `${name}, ${MANY_FIELDS} fields`,
      value: us.many,
      unit: 'µs',
      against,
      most: 1.5,
    });
  }
  return figures;
}
