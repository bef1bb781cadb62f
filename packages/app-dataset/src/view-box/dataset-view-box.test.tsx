/*
 * Browser tests that run the dataset app against a practice site with seeded tables and drive the
 * settings dialog by mouse and keyboard. They compare what the page shows with the address and
 * with the requests that the site was asked for, so a save that sends too much fails as surely as
 * one that sends too little. Tests start from `openBox`, except the one that has to make its own
 * table first. Several use the site to lose, refuse or hold a response, because the order of
 * response and closing is what they are about.
 */
import { UNSAVED_BOX_QUESTION } from '@velmora/core/settings/settings-words';
import { transferEndpoints } from '@velmora/core/custom-table/transfer/transfer-endpoints';
import { viewEndpoints } from '@velmora/core/table-view/view-endpoints';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { pickUp } from '@velmora/test-kit/mouse';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import {
  SEEDED_ROWS,
  SEEDED_TABLES,
  SEEDED_VIEWS,
} from '../../../../practice-site/src/features/custom-data/seed/seeded-tables';
import DatasetApp from '../dataset-app';

const { allBooks } = SEEDED_VIEWS;
const AT_BOOKS = `/dataset/${allBooks}`;
const { save, setPublic } = viewEndpoints.dataset;
/**
 * The dialog has an address of its own, so a test can start on a given tab without clicking
 * through the page.
 */
const atTab = (name: string, view: string = allBooks) => `/dataset/setting/${view}?tab=${name}`;

/**
 * Locators look the page up again at each use, so these constants also find a dialog that was
 * closed and opened again.
 */
const box = page.getByRole('dialog', { name: '資料集設定' });
/**
 * The exact match matters: without it, 刪除 would also find 刪除資料集, and 新增 would also find 新增欄位.
 */
const button = (name: string) => box.getByRole('button', { name, exact: true });
const tab = (name: string) => box.getByRole('tab', { name, exact: true });
const heading = page.getByRole('heading', { level: 1 });

/**
 * Only the plain address of the books view needs a click on the settings button. An address from
 * `atTab` opens the dialog by itself. Either way the dialog is visible when this returns.
 */
async function openBox(at = AT_BOOKS) {
  const app = await openApp({ app: DatasetApp, at, seed: ['customData'] });
  if (at === AT_BOOKS) await page.getByRole('button', { name: '資料集設定' }).click();
  await expect.element(box).toBeVisible();
  return app;
}

test('a save sends only changes: just a name, or nothing at all', async () => {
  const { site, path } = await openBox();
  expect(path()).toBe(`/dataset/setting/${allBooks}`);
  await expectAccessible();
  await button('儲存').click();
  await expect.element(box).not.toBeInTheDocument();
  expect(path()).toBe(AT_BOOKS);
  // The first 儲存 changed nothing, so the dialog closes without a request.
  expect(await site.askedFor(save)).toEqual([]);

  await page.getByRole('button', { name: '資料集設定' }).click();
  await box.getByRole('textbox', { name: '資料集名稱' }).click();
  // The click may put the caret anywhere in the name. `{End}` makes the typed words an ending:
  // 全部書籍 becomes 全部書籍目錄.
  await userEvent.keyboard('{End}目錄');
  await button('儲存').click();
  await expect.element(heading).toHaveTextContent('全部書籍目錄');
  await expect.element(box).not.toBeInTheDocument();

  await page.getByRole('button', { name: '資料集設定' }).click();
  await tab('權限').click();
  await button('作為範本分享').click();
  await button('儲存').click();
  await expect.element(box).not.toBeInTheDocument();
  // Three saves leave two bodies, in order, and each holds just the setting that was changed
  // before it. The name is not repeated in the second.
  expect((await site.askedFor(save)).map(({ body }) => body)).toEqual([
    { name: '全部書籍目錄' },
    { shared_as_template: true },
  ]);
});

test('somebody who sees nothing in a view that is shared with them is named, and it is said where to give that right', async () => {
  // The id is known once `prepare` has made the table, so the app opens without a view and goes to
  // the settings address afterwards.
  let view = '';
  const { router, asked } = await openApp({
    app: DatasetApp,
    at: '/dataset',
    seed: ['customData'],
    async prepare({ services: { customData } }) {
      view = (await customData.makeTable({ name: '薪資', views: ['dataset'] })).viewIds['dataset']!;
    },
  });
  void router.navigate(atTab('permission', view));
  await expect.element(box.getByText(/資料表「薪資」的權限/)).toBeVisible();
  await page.getByTestId('permission-manage-candidate').fill('wu@velmora.example');
  await page.getByRole('option', { name: '吳思穎' }).click();
  await page.getByTestId('permission-manage-words').click();
  await page.getByRole('checkbox', { name: '檢視' }).click();
  await userEvent.keyboard('{Escape}');
  // The person is picked here but not added yet. Saving now would lose the choice, so a question
  // with their name comes first.
  await button('儲存').click();
  await expect.poll(() => asked.map(({ question }) => question)).toEqual([expect.stringContaining('吳思穎')]);
  // Answering no leaves the dialog as it was, with the person still picked, so 新增 can add them
  // right away.
  asked[0]!.answer(false);
  await button('新增').click();
  await expect.element(box.getByText('這個人沒有資料表的權限，所以看不到這個資料集。')).toBeVisible();
  await button('儲存').click();
  await expect.element(page.getByText(/^吳思穎沒有資料表「薪資」的權限.*「設定」/)).toBeVisible();
});

test('Back asks before unsaved settings are discarded', async () => {
  const { asked, router, path } = await openBox();
  const name = box.getByRole('textbox', { name: '資料集名稱' });
  await name.click();
  await userEvent.keyboard('{End}目錄');
  // The test goes on without waiting for this navigation, because the question that it raises has
  // to be answered below.
  void router.navigate(-1);
  await expect.poll(() => asked.map(({ question }) => question)).toEqual([UNSAVED_BOX_QUESTION]);
  asked[0]!.answer(false);
  await expect.element(name).toHaveValue('全部書籍目錄');

  await button('取消').click();
  await expect.element(box).not.toBeInTheDocument();
  // 取消 discards the name without a second question: the count is still the one from going back.
  expect([path(), asked.length]).toEqual([AT_BOOKS, 1]);
});

test('a field that a colleague added while the dialog was open is kept, with its values', async () => {
  const { site } = await openBox(atTab('fields'));
  const { customData } = site.services;
  // Both edits go through the site's own service while the dialog is already open, as a
  // colleague's would. The save that follows must not write back a list of fields without 預算, nor
  // drop its value.
  await customData.addFields(SEEDED_TABLES.books, { 預算: { type: 'number' } });
  await customData.edit(SEEDED_ROWS.harbour, { values: { 預算: 52700 } });

  await box.getByRole('group', { name: '作者', exact: true }).getByRole('textbox').click();
  await userEvent.keyboard('{End}群');
  await button('儲存').click();
  await expect.element(box).not.toBeInTheDocument();
  await expect.element(page.getByRole('columnheader', { name: /^作者群/ })).toBeInTheDocument();
  await expect.element(page.getByRole('columnheader', { name: /^預算/ })).toBeInTheDocument();
  // The pattern accepts 52700 as well as 52,700, so the test does not depend on how the grid
  // groups digits.
  await expect.element(page.getByText(/^52,?700$/)).toBeInTheDocument();
});

test('a field whose save lost its response is created once', async () => {
  const { site } = await openBox(atTab('fields'));
  await button('新增欄位').click();
  // Nothing is clicked before typing, so this relies on the new field's name taking the focus.
  await userEvent.keyboard('印量');
  // The response is lost once, so the dialog can't know from it whether the field was made. A
  // second attempt that made the field again would show two 印量 columns.
  await site.disturb({ path: save.path, loseResponse: true, times: 1 });
  await button('儲存').click();
  await expect.element(box).not.toBeInTheDocument();
  await expect.poll(() => page.getByRole('columnheader', { name: /^印量/ }).elements()).toHaveLength(1);
});

test('a save that deletes stored values asks first, and Escape keeps the changes in the dialog', async () => {
  const { site } = await openBox(atTab('fields'));
  const author = box.getByRole('group', { name: '作者', exact: true });
  const type = author.getByRole('combobox', { name: '資料型態' });
  await type.click();
  await page.getByRole('option', { name: '人員', exact: true }).click();
  await button('儲存').click();
  const question = page.getByRole('alertdialog');
  // The question names the field and both types, so the person can tell which values would go.
  await expect.element(question).toHaveTextContent(/作者.*文字 → 人員/);
  await expectAccessible();
  await userEvent.keyboard('{Escape}');
  await expect.element(question).not.toBeInTheDocument();
  // Escape closes the question alone. The dialog under it still has 人員 chosen, and nothing has
  // been sent.
  await expect.element(type).toHaveTextContent('人員');
  expect(await site.askedFor(save)).toEqual([]);

  await button('儲存').click();
  await question.getByRole('button', { name: '確定儲存' }).click();
  await expect.element(box).not.toBeInTheDocument();
  // Two presses of 儲存 and one confirmation come to one request.
  await expect.poll(() => site.askedFor(save)).toHaveLength(1);
});

test('the message about a finished import opens 匯入匯出, where it is listed', async () => {
  const { path } = await openBox(atTab('transfer'));
  // The file has a heading line and one row, hence the message about 1 row below.
  await box.getByLabelText(/CSV 檔案/).upload(new File(['標題\n海風'], '新書.csv', { type: 'text/csv' }));
  await button('匯入資料').click();
  await expect.element(box.getByText('新增了 1 筆資料。')).toBeVisible();
  // The import has already taken effect by itself, so leaving with 取消 keeps the new row.
  await button('取消').click();
  await expect.element(page.getByText('海風')).toBeInTheDocument();
  expect(path()).toBe(AT_BOOKS);

  await page.getByRole('button', { name: /^通知/ }).click();
  await page.getByText('匯入完成').click();
  await expect.element(tab('匯入匯出')).toHaveAttribute('aria-selected', 'true');
  await expect.element(box.getByText('新增了 1 筆資料。')).toBeVisible();
});

test('a file that waits for its import is not lost without a question, and a late refusal is reported', async () => {
  const { site, asked } = await openBox(atTab('transfer'));
  const file = new File(['標題\n海風'], '新書.csv', { type: 'text/csv' });
  await box.getByLabelText(/CSV 檔案/).upload(file);
  // Waiting for the button makes sure that the file has been taken in before Escape is pressed.
  // Earlier, there might be nothing to ask about.
  await expect.element(button('匯入資料')).toBeEnabled();
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => asked).toHaveLength(1);
  // `pop` empties the list, so the next wait for a length of 1 counts the question of 儲存 and not
  // this one again.
  asked.pop()!.answer(false);
  await button('儲存').click();
  await expect.poll(() => asked).toHaveLength(1);
  asked.pop()!.answer(false);
  const request = { method: 'POST', path: transferEndpoints.start.path };
  const answer = { status: 422, body: { message: '已經有匯入在進行。' } };
  // The refusal is set up first and the request is then held, so the answer can arrive after the
  // dialog has closed.
  await site.disturb({ ...request, answer, times: 1 });
  const start = await site.hold(request);
  await button('匯入資料').click();
  await start.arrived();
  await button('取消').click();
  await expect.element(box).not.toBeInTheDocument();
  await start.release();
  // The dialog is gone by now, so the message appears on the page and has to name the file itself.
  await expect.element(page.getByText('「新書.csv」：已經有匯入在進行。')).toBeVisible();
});

test('公開分享 says what it makes public before it is turned on, and does not need 儲存', async () => {
  const { site } = await openBox(atTab('share'));
  const toggle = button('公開分享');
  const question = page.getByRole('alertdialog', { name: '公開這個資料集？' });
  await toggle.click();
  await question.getByRole('button', { name: '取消' }).click();
  // Cancelling the question leaves the button unpressed and sends nothing.
  await expect.element(toggle).toHaveAttribute('aria-pressed', 'false');
  expect(await site.askedFor(setPublic)).toEqual([]);

  await toggle.click();
  await expectAccessible();
  await question.getByRole('button', { name: '確定' }).click();
  await expect.element(toggle).toHaveAttribute('aria-pressed', 'true');
  // The button has to be usable again before the test goes on to 儲存, which should then have
  // nothing left to do.
  await expect.element(toggle).toBeEnabled();
  await button('儲存').click();
  await expect.element(box).not.toBeInTheDocument();
  // Sharing goes through `setPublic` as soon as it is confirmed, so the save has no change of its
  // own to send.
  expect(await site.askedFor(save)).toEqual([]);

  await page.getByRole('button', { name: '資料集設定' }).click();
  await tab('分享').click();
  await toggle.click();
  await expect.element(toggle).toHaveAttribute('aria-pressed', 'false');
  // One request for turning it on and one for turning it off, which needs no confirmation. The
  // cancelled attempt adds none.
  await expect.poll(() => site.askedFor(setPublic)).toHaveLength(2);
});

test('公開分享 that was still being saved when the dialog was closed is shown in the next one', async () => {
  const { site } = await openBox(atTab('share'));
  const held = await site.hold(setPublic);
  await button('公開分享').click();
  await page.getByRole('alertdialog').getByRole('button', { name: '確定' }).click();
  await held.arrived();
  await button('取消').click();
  await expect.element(box).not.toBeInTheDocument();
  await page.getByRole('button', { name: '資料集設定' }).click();
  await tab('分享').click();
  // The request is still held, so the new dialog starts from the old state. It has to follow the
  // result later without being opened again.
  await expect.element(button('公開分享')).toHaveAttribute('aria-pressed', 'false');
  await held.release();
  await expect.element(button('公開分享')).toHaveAttribute('aria-pressed', 'true');
});

test('a person with read access can open the dialog, and gets 基本設定 in place of a tab that they may not see', async () => {
  await openBox(atTab('field-permission', SEEDED_VIEWS.orders));
  // The address asks for `field-permission`, and the dialog falls back to 基本設定 instead of showing
  // an empty panel.
  await expect.element(tab('基本設定')).toHaveAttribute('aria-selected', 'true');
  await expect.element(button('取消')).toBeVisible();
  await expect.element(button('儲存')).not.toBeInTheDocument();
  await expect.element(box).toHaveTextContent('你可以看這些設定，但不能修改。');
  await tab('資料表欄位').click();
  await expect.element(button('新增欄位')).toBeDisabled();
  await tab('分享').click();
  await expect.element(box.getByText('這個資料集沒有公開。')).toBeVisible();
  // A reader gets the state of sharing as a sentence, with no button to press.
  await expect.element(button('公開分享')).not.toBeInTheDocument();
});

test('the fields, of which a table may have over a hundred, are drawn when their tab is first opened', async () => {
  await openBox();
  const cards = box.getByTestId('field-card');
  // A control of the first tab has to be there first. Otherwise the check below could pass just
  // because the dialog had not been drawn yet.
  await expect.element(button('刪除資料集')).toBeVisible();
  expect(cards.elements()).toEqual([]);
  await tab('資料表欄位').click();
  await expect.element(cards.first()).toBeVisible();
});

test('a view that is deleted in its settings disappears from the page and the address', async () => {
  const { path } = await openBox();
  await button('刪除資料集').click();
  // The confirmation appears inside the dialog, where the exact name tells it from the button that
  // was pressed before.
  await button('刪除').click();
  await expect.element(box).not.toBeInTheDocument();
  await expect.element(page.getByText('先從左邊選一個資料集')).toBeVisible();
  expect(path()).toBe('/dataset');
});

test('資料集列表 sorts and hides the columns of the grid, for everybody who opens the view', async () => {
  const { site } = await openBox(atTab('layout'));
  const list = box.getByTestId('column-list');
  const column = (name: string) => list.getByRole('group', { name, exact: true });
  await column('作者').getByRole('button', { name: '隱藏' }).click();
  // Hiding a column swaps the button's label from 隱藏 to 顯示. The focus must stay there, or a
  // keyboard user would lose their place in the list.
  await expect.element(column('作者').getByRole('button', { name: '顯示' })).toHaveFocus();
  await expectAccessible();

  const dragged = await pickUp(column('定價').getByRole('img', { name: '拖曳來排序' }));
  await dragged.moveTo(column('上架日'));
  // The second move goes further along the same entry, so that the drop lands behind 上架日 and not
  // in front of it.
  await dragged.moveTo(column('上架日'), 0.9);
  await dragged.release();
  await button('儲存').click();
  await expect.element(box).not.toBeInTheDocument();
  const sent = (await site.askedFor(save)).map(({ body }) => Object.keys(body as object));
  // The bodies are compared by their keys alone: one save, with the order and the hidden columns
  // and no other setting.
  expect(sent).toEqual([['column_order', 'hidden_columns']]);
  await expect.element(page.getByRole('columnheader', { name: /^作者/ })).not.toBeInTheDocument();
  const heads = page
    .getByRole('columnheader')
    .elements()
    .map((head) => head.textContent);
  const placeOf = (name: string) => heads.findIndex((head) => head.startsWith(name));
  // Places are found by the start of the heading's text. A missing column gives -1, so if both
  // were gone, -1 would be compared with 0 and the test would still fail.
  expect(placeOf('定價')).toBe(placeOf('上架日') + 1);
});
