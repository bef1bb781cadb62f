/*
 * One long browser test that builds a table with options, linked books, a sum and a formula, fills
 * three rows, exports them and imports the same file again. The helpers type through a simulated
 * input method, as Chinese text is really entered. The names and texts hold commas, quotes and
 * leading signs on purpose, since those are what a CSV file can damage. At the end, the imported
 * rows are compared with the first ones.
 */
import { rowsListEndpoints } from '@velmora/core/custom-data/rows-list/rows-list-endpoints';
import { call } from '@velmora/core/http/endpoint';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { compose, endComposing } from '@velmora/test-kit/input-method';
import { passTime } from '@velmora/test-kit/pass-time';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import DatasetApp from '../dataset-app';

const box = () => page.getByRole('dialog');
const button = (name: string) => page.getByRole('button', { name, exact: true });

/**
 * Composes the first character, then the whole text, then ends the composition: 閱, 閱讀紀錄, and 閱讀紀錄
 * as the final input. A box that reacted to unfinished text would go wrong here.
 */
async function typeWords(words: string) {
  await compose(words.slice(0, 1));
  await compose(words);
  await endComposing(words);
}

async function choose(list: string, option: string) {
  await box().getByRole('combobox', { name: list, exact: true }).first().click();
  await page.getByRole('option', { name: option, exact: true }).click();
}

async function addField(name: string, type: string) {
  await button('新增欄位').click();
  await typeWords(name);
  // From the name box, Tab goes to the type and Enter opens its list, so this also checks the way
  // by keyboard.
  await userEvent.keyboard('{Tab}{Enter}');
  await page.getByRole('option', { name: type, exact: true }).click();
}

/**
 * The editors are found by CSS selector and may appear later than the dialog, so the element is
 * polled for first. After that, `editor()` can't be null.
 */
async function clickEditor(selector: string) {
  const editor = () => document.querySelector(`[role=dialog] ${selector}`);
  await expect.poll(editor).not.toBeNull();
  await userEvent.click(editor()!);
}

interface NewRow {
  title: string;
  books?: string[];
  state?: string;
  body?: string;
}

async function addRow({ title, books = [], state, body }: NewRow) {
  await button('新增資料').click();
  await box().getByRole('textbox', { name: '標題' }).click();
  await typeWords(title);
  for (const book of books) {
    await box().getByRole('textbox', { name: '書', exact: true }).click();
    await button(book).click();
  }
  if (state) await choose('狀態', state);
  if (body) {
    await clickEditor('.ProseMirror');
    await typeWords(body);
  }
  // Moves the time on so that the row is saved, and waits for the message before Escape closes the
  // dialog.
  await passTime(5000);
  await expect.element(box().getByText('已儲存')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(box()).not.toBeInTheDocument();
}

test('a table with linked books can be created and filled, and its export can be imported', async () => {
  const { http, site, saved } = await openApp({ app: DatasetApp, at: '/dataset', seed: ['customData'] });
  await page.getByTestId('new-view').click();
  await page.getByTestId('source-new').click();
  await expect.element(page.getByTestId('new-table-name')).toHaveFocus();
  await typeWords('閱讀紀錄');

  await addField('狀態', '選項');
  // The first name contains the character that separates CSV cells, the second starts like a
  // formula.
  for (const name of ['讀完, 推薦', '=未讀']) {
    await page.getByPlaceholder('輸入選項名稱').click();
    await typeWords(name);
    await userEvent.keyboard('{Enter}');
  }
  await addField('書', '關聯');
  await choose('目標資料表', '書籍');
  await choose('單多選', '多個值');
  await addField('定價合計', '彙總');
  await choose('關聯欄位', '書');
  await choose('目標欄位', '定價');
  await choose('計算方式', '總和');
  await addField('兩倍', '公式');
  await clickEditor('.cm-content');
  await userEvent.keyboard('prop("定價合計") * 2');
  await expect.element(button('儲存')).toBeEnabled();
  await button('儲存').click();
  await expect.element(page.getByRole('heading', { level: 1 })).toHaveTextContent('閱讀紀錄');

  await addRow({ title: '第三' });
  await addRow({ title: '-第二, "引號"', books: ['給孩子的地圖'], state: '=未讀', body: '=1+1' });
  await addRow({ title: '第一', books: ['潮間帶', '燈塔管理員'], state: '讀完, 推薦', body: '好看；「海」' });
  const grid = page.getByRole('table');
  // The two linked books cost 840 together, and the formula doubles that to 1680.
  await expect.element(grid.getByText('1680')).toBeVisible();

  await button('資料集設定').click();
  await page.getByRole('tab', { name: '匯入匯出' }).click();
  await button('匯出資料').click();
  await expect.poll(() => saved).toHaveLength(1);
  const { address } = saved[0] as { address: string };
  const csv = await (await fetch(address)).arrayBuffer();
  // The cell with two books is quoted, because its own comma would otherwise split it.
  expect(new TextDecoder().decode(csv)).toContain('1680,840,"潮間帶,燈塔管理員"');

  await page.getByLabelText('上傳 CSV 檔案').upload(new File([csv], '閱讀紀錄.csv', { type: 'text/csv' }));
  await button('匯入資料').click();
  await expect.element(page.getByText('新增了 3 筆資料。')).toBeVisible();
  await button('取消').click();
  // Three rows were typed and three imported.
  await expect.element(page.getByText('共 6 列')).toBeVisible();

  const [table] = await site.tables.customTables.where({ name: '閱讀紀錄' });
  const [view] = await site.tables.tableViews.where({ tableId: table!.id });
  const { data } = await call(http, rowsListEndpoints.rows, {
    query: { view: 'rows', offset: 0, dataset_view: view!.id, with_content: '1' },
  });
  // Values are stored under the id of a field, not under its name.
  const state = table!.fields.find(({ name }) => name === '狀態')!.id;
  const rows = data.map(({ title, content, field_values: values }) => [title, values[state], content]);
  // The first three rows must equal the last three in title, state and text, so the import kept
  // both values and order.
  expect(rows.slice(0, 3)).toEqual(rows.slice(3));
  // The order is the reverse of the one in which the rows were added.
  expect(data.map(({ title }) => title).slice(3)).toEqual(['第一', '-第二, "引號"', '第三']);
});
