import { rowEndpoints } from '@velmora/core/custom-data/row/row-endpoints';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startPracticeSite, type PracticeSite } from '../practice-site/src/practice-site';
import { runProgram, type RunningProgram } from './program/running-program';
import { SEEDED_PROJECTS } from '../practice-site/src/features/people/seeded-projects';

/** More columns than the window is wide. */
const WIDE = Object.fromEntries(
  Array.from({ length: 8 }, (_, at) => [`日期 ${at}`, { type: 'datetime' } as const]),
);

let site: PracticeSite;
let rowId: string;
let noteId: number;
const programs: RunningProgram[] = [];
let lin: OpenRow;
let chen: OpenRow;

type OpenRow = Awaited<ReturnType<typeof openRowAs>>;

/** Opens the only row of the table, as a person does: from the list of views, by the pencil of its line. */
async function openRowAs(personId: string) {
  const program = await runProgram({ siteAddress: site.address });
  programs.push(program);
  await program.signIn(personId);
  const page: Page = program.firstPage;
  await page.getByRole('link', { name: '資料集', exact: true }).click();
  await page.getByText('訂單', { exact: true }).first().click();
  const box = page.getByRole('dialog');
  const open = () => page.getByTestId('row-line').getByRole('button', { name: '開啟' }).click();
  await open();
  return {
    page,
    open,
    async close() {
      await box.getByRole('button', { name: '關閉' }).click();
      await box.waitFor({ state: 'detached' });
    },
    title: box.getByRole('textbox', { name: '標題' }),
    note: box.getByRole('textbox', { name: '備註' }),
    body: box.locator('.tiptap[contenteditable=true]'),
    saved: box.getByText('已儲存'),
  };
}

async function putCaretBehind({ page, body }: OpenRow, words: string): Promise<void> {
  await body.getByText(words).click();
  await page.keyboard.press('End');
}

beforeAll(async () => {
  site = await startPracticeSite({ seeds: [] });
  const made = site.services.customData.makeTable({
    name: '訂單',
    projectId: SEEDED_PROJECTS.atrium,
    fields: { 備註: { type: 'string' }, ...WIDE },
    rows: [{ title: '第一張', values: { 備註: '舊的' }, body: ['第一段', '第二段'] }],
    views: ['dataset'],
  });
  rowId = made.rowIds[0]!;
  noteId = made.fieldIds['備註']!;
  [lin, chen] = await Promise.all([openRowAs('lin'), openRowAs('chen')]);
});
afterAll(async () => {
  await Promise.all(programs.map((program) => program.remove()));
  await site.close();
});

test(
  "words typed in the title stay while the other's value arrives, and both end with the same body",
  { retry: 0 },
  async () => {
    const { customRows } = site.tables;

    // While this save waits for its response, she types on, and the other person's value arrives.
    const held = site.hold(rowEndpoints.update);
    await lin.title.click();
    await lin.page.keyboard.press('End');
    await lin.page.keyboard.type(' from Lin');
    await held.arrived();
    await lin.page.keyboard.type(', still');
    await chen.note.fill('新的');
    await chen.page.keyboard.press('Tab');
    await expect.poll(() => lin.note.inputValue()).toBe('新的');
    expect(await lin.title.inputValue()).toBe('第一張 from Lin, still');
    await lin.page.keyboard.type(' typing');
    held.release();

    const title = '第一張 from Lin, still typing';
    await expect.poll(() => chen.title.inputValue()).toBe(title);
    await lin.saved.waitFor();
    expect(await lin.title.inputValue()).toBe(title);
    expect(customRows.get(rowId)).toMatchObject({ title, values: { [noteId]: ['新的'] } });

    await Promise.all([putCaretBehind(lin, '第一段'), putCaretBehind(chen, '第二段')]);
    await Promise.all([lin.page.keyboard.type(' from Lin'), chen.page.keyboard.type(' from Chen')]);
    const lines = ['第一段 from Lin', '第二段 from Chen'];
    await expect.poll(() => site.services.customData.lines(rowId)).toEqual(lines);
    // Each body also shows the other's caret with a name, until they leave.
    for (const [one, other] of [
      [lin, chen],
      [chen, lin],
    ] as const) {
      await other.close();
      await expect.poll(() => one.body.locator('p').allTextContents()).toEqual(lines);
      await other.open();
    }
  },
);

test('a grid that is wider than the window scrolls inside it, and the window stands still', async () => {
  const widths = await lin.page.evaluate(() => {
    const grid = document.querySelector('[data-test=grid-scroll-box]')!;
    const { scrollWidth } = document.documentElement;
    return {
      gridScrolls: grid.scrollWidth > grid.clientWidth,
      windowScrolls: scrollWidth > window.innerWidth,
    };
  });
  expect(widths).toEqual({ gridScrolls: true, windowScrolls: false });
});
