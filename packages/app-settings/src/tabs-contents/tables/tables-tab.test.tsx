/*
 * Browser tests of the table list in the settings and of the dialog that edits one table. They
 * drive the dialog through its visible labels, while the practice site holds, refuses or loses
 * requests to create the moments that matter. What was sent is compared with what the site stored.
 * The locators are shared by the tests and search the page anew at each use, so they stay valid
 * when a dialog closes and another opens.
 */
import { tableEndpoints } from '@velmora/core/custom-table/table/table-endpoints';
import { call } from '@velmora/core/http/endpoint';
import { viewEndpoints } from '@velmora/core/table-view/view-endpoints';
import { openApp, type OpenAppOptions } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { passTimeUntil } from '@velmora/test-kit/pass-time';
import { setOnline } from '@velmora/test-kit/set-online';
import { signInOn } from '@velmora/test-kit/site/site-client';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { SEEDED_TABLES } from '../../../../../practice-site/src/features/custom-data/seed/seeded-tables';
import SettingsApp from '../../settings-app';

const { books } = SEEDED_TABLES;

/**
 * The exact match matters because labels contain one another: 儲存 is also part of 確定儲存 and 儲存中….
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const tab = (name: string) => page.getByRole('tab', { name, exact: true });
const nameBox = page.getByRole('textbox', { name: '資料表名稱' });
/**
 * The card of a field is found by the field's name, so it has to be looked up under the new name
 * after a rename.
 */
const cardOf = (name: string) => page.getByRole('group', { name, exact: true });
const fieldName = (name: string) => cardOf(name).getByRole('textbox', { name: '欄位名稱' });
const question = page.getByRole('alertdialog');
const expectClosed = () => expect.element(page.getByRole('dialog')).not.toBeInTheDocument();

/**
 * The dialog for 書籍 is opened by default. The site can be prepared through the options, for faults
 * that must be there before the dialog opens.
 */
async function openBox(table = '書籍', options: Pick<OpenAppOptions, 'prepare'> = {}) {
  const at = '/settings/tables';
  const opened = await openApp({ app: SettingsApp, at, seed: ['customData'], ...options });
  await button(`編輯 ${table}`).click();
  return {
    ...opened,
    // The bodies of the save requests in order, including those that the site refused.
    sent: async () => (await opened.site.askedFor(tableEndpoints.save)).map(({ body }) => body),
    fieldsNow: async () => (await opened.site.tables.customTables.get(books))!.fields,
  };
}

test('saving the fields keeps those that a colleague added meanwhile, and creates a new field once', async () => {
  const { site, fieldsNow } = await openBox();
  await tab('資料表欄位').click();
  await expect.element(fieldName('作者')).toBeVisible();
  await expectAccessible();

  // The dialog has already read the table, so it knows nothing of this field. A save that sent the
  // complete list of fields would remove it.
  await site.services.customData.addFields(books, { 預算: { type: 'number' } });
  const budget = (await fieldsNow()).find(({ name }) => name === '預算')!.id;
  const { id: rowId, values } = (await site.tables.customRows.find({ tableId: books }))!;
  // A value in the new column shows whether the save also leaves the data of the unknown field
  // alone.
  await site.tables.customRows.patch(rowId, { values: { ...values, [budget]: [300] } });

  await fieldName('作者').click();
  await userEvent.keyboard('{End}與譯者');
  await button('新增欄位').click();
  await userEvent.keyboard('庫位');
  // The answer to the first save is lost, and the save is clicked just once below. The request has
  // to be repeated without a second click, and the repetition must not create 庫位 again.
  await site.disturb({ method: 'PATCH', path: tableEndpoints.save.path, loseResponse: true, times: 1 });
  await button('儲存').click();
  await expectClosed();
  expect((await fieldsNow()).filter(({ name }) => name === '庫位')).toHaveLength(1);
  expect((await fieldsNow()).map(({ name }) => name)).toEqual(expect.arrayContaining(['作者與譯者', '預算']));
  expect((await site.tables.customRows.get(rowId))!.values[budget]).toEqual([300]);
});

test('a table that was opened offline can be edited as soon as the connection is back', async () => {
  await openBox();
  await userEvent.keyboard('{Escape}');
  await expectClosed();
  // 活動 was not opened before, so its settings have to be read now, and that read fails.
  setOnline(false);
  await button('編輯 活動').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('讀不到這張資料表的設定，請重新開啟。');

  // The dialog stays open and nothing is clicked. The return of the connection alone must start
  // the read again.
  setOnline(true);
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  await nameBox.fill('店裡的活動');
  await button('儲存').click();
  await expectClosed();
});

test('if only the name has changed only the name is sent; an error keeps the text, and nothing can be typed during a save', async () => {
  const { site, sent } = await openBox();
  await expect.element(nameBox).toHaveValue('書籍');
  // Nothing was changed, so the dialog closes without a request.
  await button('儲存').click();
  await expectClosed();
  expect(await sent()).toEqual([]);

  await button('編輯 書籍').click();
  // A name of spaces alone counts as empty and blocks the save.
  await nameBox.fill(' ');
  await expect.element(button('儲存')).toBeDisabled();
  await nameBox.fill('藏書');
  const { path } = tableEndpoints.save;
  // The refusal applies to one request, so the same text can be saved by a second click.
  await site.disturb({ method: 'PATCH', path, times: 1, answer: { status: 403 } });
  await button('儲存').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('你沒有修改這個資料表的權限。');
  await expect.element(nameBox).toHaveValue('藏書');

  const held = await site.hold(tableEndpoints.save);
  await button('儲存').click();
  await held.arrived();
  await expect.element(button('儲存中…')).toBeDisabled();
  // The inert attribute on an ancestor keeps both the pointer and the keyboard away from the input
  // while the save runs.
  expect(
    (await page.getByRole('dialog').findElement()).querySelector('input')!.closest('[inert]'),
  ).not.toBeNull();
  await held.release();
  await expectClosed();
  await expect.element(page.getByRole('row').filter({ hasText: '藏書' })).toBeVisible();
  // The first entry is the refused request and the second the accepted one. Both carry the name
  // alone, without fields or permissions.
  expect(await sent()).toEqual([{ name: '藏書' }, { name: '藏書' }]);

  // The dialog is closed before the site refuses.
  await button('編輯 藏書').click();
  await nameBox.fill('舊書');
  const refused = await site.hold(tableEndpoints.save);
  await button('儲存').click();
  await refused.arrived();
  await button('取消').click();
  await expectClosed();
  // The table is removed while the save is held, so the site has nothing to change once the
  // request is released.
  await site.tables.customTables.remove(books);
  await refused.release();
  // The message names the table as it was when the dialog opened, not by the typed 舊書 that was
  // never saved.
  await expect.element(page.getByText('「藏書」：')).toBeVisible();
});

test('a save asks about lost values, then about the move, and then about views that it would delete', async () => {
  // Another person's view on the table is needed, because a move to 私人 takes away that person's
  // access and strands the view.
  const { site, sent, fieldsNow } = await openBox();
  const { http: wu } = await signInOn(site, 'wu');
  await call(wu, viewEndpoints.dataset.make, {
    body: { custom_table_id: books, name: '吳的' },
    look: async () => null,
  });

  await tab('資料表欄位').click();
  // Changing 作者 from text to a number puts its present values at risk, which leads to the first
  // question.
  await cardOf('作者').getByRole('combobox', { name: '資料型態' }).click();
  await page.getByRole('option', { name: '數字', exact: true }).click();
  await tab('權限').click();
  // The box is found by its current value 專案, and the choice of 私人 leads to the second question.
  await page.getByRole('combobox', { name: '專案', exact: true }).click();
  await page.getByRole('option', { name: '私人', exact: true }).click();

  await button('儲存').click();
  await expect.element(question).toHaveTextContent('作者');
  await question.getByRole('button', { name: '取消' }).click();
  await expect.element(question).not.toBeInTheDocument();
  // The first question comes before any request, so cancelling it leaves the site untouched.
  expect(await sent()).toEqual([]);

  // A cancelled save starts again from the first question. An earlier answer is not remembered.
  await button('儲存').click();
  await button('確定儲存').click();
  await expect.element(question).toHaveTextContent('權限清單會換成「私人」的預設清單。');
  await button('變更').click();
  await expect.element(question).toHaveTextContent('另外還有 1 個');
  await question.getByRole('button', { name: '取消' }).click();
  // Cancelling at the third question must leave the whole change undone, including the new type
  // that was already agreed to.
  expect((await fieldsNow()).find(({ name }) => name === '作者')!.type).toBe('string');

  await button('儲存').click();
  await button('確定儲存').click();
  await button('變更').click();
  await button('確定').click();
  await expectClosed();
  // Only the last request is compared. It carries the consent to delete the views together with
  // the move.
  expect((await sent()).at(-1)).toMatchObject({ place: 'private', delete_stranded_views: true });
  expect(await site.tables.tableViews.find({ name: '吳的' })).toBeUndefined();
});

test('a save that would delete views is reported as refused if the dialog was closed before the site could ask', async () => {
  const { site } = await openBox();
  const { http: wu } = await signInOn(site, 'wu');
  await call(wu, viewEndpoints.dataset.make, {
    body: { custom_table_id: books, name: '吳的' },
    look: async () => null,
  });
  await tab('權限').click();
  await page.getByRole('combobox', { name: '專案', exact: true }).click();
  await page.getByRole('option', { name: '私人', exact: true }).click();
  await button('儲存').click();
  // The first click on 儲存 only opens the question about the move, so there is still time to hold
  // the request that 變更 sends.
  const held = await site.hold(tableEndpoints.save);
  await button('變更').click();
  await held.arrived();
  // With the dialog closed there is nowhere to ask about the view. The save must then end as a
  // refusal with a message, and not delete anything unasked.
  await button('取消').click();
  await expectClosed();
  await held.release();
  await expect.element(page.getByText('「書籍」：')).toBeVisible();
});

test('the name can only be changed once the table was read, and then at once', async () => {
  const { site } = await openApp({ app: SettingsApp, at: '/settings/tables', seed: ['customData'] });
  // The read is held before the dialog opens, so the state without a table lasts long enough to be
  // checked.
  const held = await site.hold(tableEndpoints.read);
  await button('編輯 書籍').click();
  // The label and the name follow each other as text, because the name is not an input yet.
  await expect.element(page.getByRole('dialog')).toHaveTextContent('資料表名稱書籍');
  await expect.element(nameBox).not.toBeInTheDocument();
  await held.release();
  await expect.element(nameBox).toHaveFocus();
  // No click comes before the typing. The text must land behind 書籍, which shows that the cursor
  // was set at the end.
  await userEvent.keyboard('與雜誌');
  await button('儲存').click();
  await expectClosed();
  expect((await site.tables.customTables.get(books))!.name).toBe('書籍與雜誌');
});

test('a person who may only read the table can change nothing', async () => {
  await openBox('進貨單');
  await expect.element(page.getByText('資料表名稱')).toBeVisible();
  await tab('資料表欄位').click();
  // A disabled input for each field remains visible, so the first one stands for the rest.
  await expect.element(page.getByRole('textbox', { name: '欄位名稱' }).first()).toBeDisabled();
  await expect.element(tab('權限')).not.toBeInTheDocument();
  await expect.element(button('儲存')).not.toBeInTheDocument();
});

test('the name of a linked table is read again until that succeeds', async () => {
  // The assignment happens inside a callback, which TypeScript cannot follow, so the exclamation
  // mark states that it is set before its use.
  let mend!: () => Promise<void>;
  await openBox('活動', {
    async prepare(site) {
      // The list of tables fails with 503 until mend is called. The edited table itself comes from
      // another endpoint, so the dialog still opens with its fields.
      mend = await site.disturb({ method: 'GET', path: tableEndpoints.list.path, answer: { status: 503 } });
    },
  });
  await tab('資料表欄位').click();
  const linked = cardOf('介紹的書');
  await linked.getByRole('button', { name: '展開設定' }).click();
  await expect.element(linked).toHaveTextContent('讀取中…');
  await mend();
  // Nothing on the page is clicked after the repair, so the name can only appear through a
  // repeated read. Time is moved on until that has happened.
  await passTimeUntil(() => linked.element().textContent.includes('書籍'));
});
