import type { Page } from 'playwright-core';
import type { FieldEditorPage } from './kit/field-editor/field-editor-page';
import { mediansOf, type Figure } from './kit/figure';
import { processorTimeOf } from './kit/processor-time';
import { withBuiltPage } from './kit/with-built-page';

declare const fieldEditorPage: FieldEditorPage;

const FEW = 5;
/** This many cards fill the window. A list of 60 cards is longer, but shows no more of them at once. */
const FULL_VIEW = 14;
const MANY = 60;
const KEYS = 40;
/** These are typed before the measurement, because the browser is still compiling the page's functions meanwhile. */
const KEYS_BEFORE = 400;

const DRAWING = ['ScriptDuration', 'RecalcStyleDuration', 'LayoutDuration'];
/**
 * This metric includes painting. Each keystroke repaints the page's layer, for which the browser visits the cards in
 * view and those some way beyond it. So a list that only fills the view is still cheaper.
 */
const WHOLE = ['TaskDuration'];

/** Compares typing a field's name in a table with many fields to one with few. */
export default function benchFieldEditor(): Promise<Figure[]> {
  return withBuiltPage('field-editor', async (openPage) => {
    const few = await openEditor(await openPage(), FEW);
    const fullView = await openEditor(await openPage(), FULL_VIEW);
    const many = await openEditor(await openPage(), MANY);
    async function compare(
      name: string,
      metrics: readonly string[],
      [fewer, count]: [typeof few, number],
      most?: number,
    ): Promise<Figure[]> {
      const us = await mediansOf({ fewer: () => fewer(metrics), many: () => many(metrics) }, 9);
      const against: Figure = { name: `${name}, ${count} fields`, value: us.fewer, unit: 'µs' };
      return [against, { name: `${name}, ${MANY} fields`, value: us.many, unit: 'µs', against, most }];
    }
    return [
      ...(await compare("a keystroke in a field's name", DRAWING, [few, FEW], 1.2)),
      ...(await compare("a keystroke in a field's name, with painting", WHOLE, [few, FEW])),
      ...(await compare("a keystroke in a field's name, with painting, in a full view", WHOLE, [
        fullView,
        FULL_VIEW,
      ])),
    ];
  });
}

async function openEditor(page: Page, count: number) {
  const processorTime = await processorTimeOf(page);
  await page.evaluate((fields) => fieldEditorPage.open(fields), count);
  await page.evaluate((keys) => fieldEditorPage.typeName(keys), KEYS_BEFORE);

  return async (metrics: readonly string[]) => {
    const before = await processorTime(metrics);
    await page.evaluate((keys) => fieldEditorPage.typeName(keys), KEYS);
    return ((await processorTime(metrics)) - before) / KEYS;
  };
}
