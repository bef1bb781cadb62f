import { fieldTokenOf } from '@velmora/core/custom-table/field-layout/field-layout';
import { setTimeout as pause } from 'node:timers/promises';
import { startPracticeSite } from '../practice-site/src/practice-site';
import { mediansOf, type Figure } from './kit/figure';
import { openProgram } from './kit/open-program';
import { processorTimeOf } from './kit/processor-time';

const FEW = 5;
const MANY = 60;
const KEYS = 60;
/** This is longer than the pause before a save, so that its response does not arrive during the next measurement. */
const SETTLE_MS = 2000;

/** Compares typing the title of a row in the built program with many fields on the screen to the same with few. */
export default async function benchRowModal(): Promise<Figure[]> {
  const [few, many] = [await openRow(FEW), await openRow(MANY)];
  try {
    const us = await mediansOf({ few: few.typeInTitle, many: many.typeInTitle }, 7);
    const against: Figure = { name: `a keystroke in a title, ${FEW} fields`, value: us.few, unit: 'µs' };
    return [
      against,
      { name: `a keystroke in a title, ${MANY} fields`, value: us.many, unit: 'µs', against, most: 1.4 },
    ];
  } finally {
    await Promise.all([few.close(), many.close()]);
  }
}

async function openRow(fieldCount: number) {
  const site = await startPracticeSite({ seeds: [] });
  const names = Array.from({ length: fieldCount }, (_, at) => `欄位 ${at + 1}`);
  const { tableId, fieldIds } = site.services.customData.makeTable({
    name: '書籍',
    fields: Object.fromEntries(names.map((name) => [name, { type: 'string' }])),
    rows: [{ title: '潮間帶', values: Object.fromEntries(names.map((name) => [name, `${name}的值`])) }],
  });
  // The fields are hidden in the grid, so that only the row's dialog draws them.
  const hidden = Object.values(fieldIds).map(fieldTokenOf);
  site.services.customData.makeView({
    kind: 'dataset',
    tableId,
    name: '書籍',
    settings: { hidden_columns: hidden },
  });

  const program = await openProgram({ site });
  const { page } = program;
  await page.getByRole('link', { name: '資料集', exact: true }).click();
  await page.getByText('書籍', { exact: true }).first().click();
  await page.getByRole('button', { name: '開啟', exact: true }).first().click();
  await page.locator('[data-test=row-body] .ProseMirror').waitFor();
  const title = page.getByRole('textbox', { name: '標題' });

  const processorTime = await processorTimeOf(page);

  return {
    async typeInTitle() {
      await title.fill('潮');
      await pause(SETTLE_MS);
      const before = await processorTime();
      await title.evaluate(addLetters, KEYS);
      return ((await processorTime()) - before) / KEYS;
    },
    async close() {
      await program.close();
      await site.close();
    },
  };
}

/** Runs in the page. After a real keystroke, Chromium's autofill would also examine every field. */
async function addLetters(box: Element, keys: number): Promise<void> {
  const setValue = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!.set!;
  for (let key = 0; key < keys; key++) {
    setValue.call(box, `${(box as HTMLInputElement).value}a`);
    box.dispatchEvent(new InputEvent('input', { bubbles: true }));
    await new Promise(requestAnimationFrame);
  }
}
