import type { Page } from 'playwright-core';
import type { FieldEditorPage } from './kit/field-editor/field-editor-page';
import { mediansOf, type Figure } from './kit/figure';
import { processorTimeOf } from './kit/processor-time';
import { withBuiltPage } from './kit/with-built-page';

declare const fieldEditorPage: FieldEditorPage;

const FEW = 5;
const MANY = 60;
const KEYS = 40;

const DRAWING = ['ScriptDuration', 'RecalcStyleDuration', 'LayoutDuration'];
/** Also paints. The browser goes over every card near the view for that, and a short list has few of them. */
const WHOLE = ['TaskDuration'];

/** A key in the name of a field, in a table with many fields against one with few. */
export default function benchFieldEditor(): Promise<Figure[]> {
  return withBuiltPage('field-editor', async (openPage) => {
    const few = await openEditor(await openPage(), FEW);
    const many = await openEditor(await openPage(), MANY);
    async function compare(name: string, metrics: readonly string[], most?: number): Promise<Figure[]> {
      const us = await mediansOf({ few: () => few(metrics), many: () => many(metrics) }, 9);
      const against: Figure = { name: `${name}, ${FEW} fields`, value: us.few, unit: 'µs' };
      return [against, { name: `${name}, ${MANY} fields`, value: us.many, unit: 'µs', against, most }];
    }
    return [
      ...(await compare("drawing a key in a field's name", DRAWING, 1.2)),
      ...(await compare('the same with painting', WHOLE)),
    ];
  });
}

async function openEditor(page: Page, count: number) {
  const processorTime = await processorTimeOf(page);
  await page.evaluate((fields) => fieldEditorPage.open(fields), count);

  return async (metrics: readonly string[]) => {
    const before = await processorTime(metrics);
    await page.evaluate((keys) => fieldEditorPage.typeName(keys), KEYS);
    return ((await processorTime(metrics)) - before) / KEYS;
  };
}
