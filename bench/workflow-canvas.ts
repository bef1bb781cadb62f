import type { Page } from 'playwright-core';
import { mediansOf, type Figure } from './kit/figure';
import { processorTimeOf } from './kit/processor-time';
import { withBuiltPage } from './kit/with-built-page';
import type { CanvasPage } from './kit/workflow-canvas/canvas-page';

declare const canvasPage: CanvasPage;

const FEW = 20;
const MANY = 300;

const FRAMES = 60;

type Act = 'dragCard' | 'pan';

/** Compares the canvas of a workflow with many cards to one with few. */
export default function benchWorkflowCanvas(): Promise<Figure[]> {
  return withBuiltPage('workflow-canvas', async (openPage) => {
    const pages = {
      few: await openCards(await openPage(), FEW),
      many: await openCards(await openPage(), MANY),
    };
    const compare = async (act: Act, name: string, most?: number): Promise<Figure[]> => {
      const us = await mediansOf({ few: () => pages.few.costOf(act), many: () => pages.many.costOf(act) });
      const against: Figure = { name: `${name}, ${FEW} cards`, value: us.few, unit: 'µs' };
      return [against, { name: `${name}, ${MANY} cards`, value: us.many, unit: 'µs', against, most }];
    };

    // This figure has no limit: with all cards in view, the browser has to paint fifteen times as many of them.
    const whole = await compare('pan', 'a frame of a pan, all in view');
    const us = await mediansOf({ few: pages.few.costOfReopening, many: pages.many.costOfReopening });
    const against: Figure = { name: `leaving and opening, ${FEW} cards`, value: us.few, unit: 'µs' };
    const opening: Figure[] = [
      against,
      { name: `leaving and opening, ${MANY} cards`, value: us.many, unit: 'µs', against, most: 10 },
      { name: 'elements in each card', value: await pages.many.elementsInCard(), unit: 'nodes', most: 12 },
    ];
    await Promise.all([pages.few.zoomIn(), pages.many.zoomIn()]);
    const drag = await compare('dragCard', "a frame of a card's drag", 2.5);
    return [...drag, ...(await compare('pan', 'a frame of a pan', 4)), ...whole, ...opening];
  });
}

async function openCards(page: Page, count: number) {
  const processorTime = await processorTimeOf(page);
  await page.evaluate((cards) => canvasPage.open(cards), count);
  return {
    zoomIn: () => page.evaluate(() => canvasPage.zoomIn()),
    elementsInCard: () =>
      page.evaluate((cards) => document.querySelectorAll('.react-flow__node *').length / cards, count),
    async costOfReopening() {
      const before = await processorTime();
      await page.evaluate((cards) => canvasPage.reopen(cards), count);
      return (await processorTime()) - before;
    },
    async costOf(act: Act) {
      const before = await processorTime();
      await page.evaluate(([name, frames]) => canvasPage[name](frames), [act, FRAMES] as const);
      return ((await processorTime()) - before) / FRAMES;
    },
  };
}
