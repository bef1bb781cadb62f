/*
 * Browser tests of the toolbar above the grid: searching, selecting rows and the bulk changes.
 * Each test calls `openOrders`, which makes a table and a view on the practice site, then works
 * through the page and checks what is shown, what is stored, or both. Failures are staged with
 * `disturb` and slow answers with `hold`, and both have to be in place before the click that sends
 * the request.
 */
import { startBulkChangeEndpoint } from '@velmora/core/dataset/bulk-change/bulk-change-endpoint';
import { rowsListEndpoints } from '@velmora/core/custom-data/rows-list/rows-list-endpoints';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { compose, endComposing } from '@velmora/test-kit/input-method';
import { passTime, stopTime } from '@velmora/test-kit/pass-time';
import { setOnline } from '@velmora/test-kit/set-online';
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { NewTable } from '../../../../practice-site/src/features/custom-data/custom-data-service';
import DatasetApp from '../dataset-app';

/**
 * The id is fixed, because the address names the view before `prepare` makes it.
 */
const VIEW = '7ab1e000-0000-4000-8000-0000000000fa';
/**
 * Without `exact`, a name would also match a longer name that contains it.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const searchBox = () => page.getByRole('searchbox', { name: '搜尋資料列' });
const everyRow = () => page.getByRole('checkbox', { name: '選取所有符合篩選條件的資料' });
const rowCount = () => page.getByTestId('row-count');
const selected = () => page.getByTestId('selected-count');

/**
 * Opens the page on a table with the given rows. `stored` and `valuesOf` read the site's tables
 * and not the page, so a test can tell a change that was really made from one that is only shown.
 */
async function openOrders(rows: NonNullable<NewTable['rows']>) {
  // Both are filled in by `prepare`, because the ids exist only once the table is made.
  let tableId = '';
  let fieldIds: Record<string, number> = {};
  const app = await openApp({
    app: DatasetApp,
    at: `/dataset/${VIEW}`,
    apps: { document: () => <h1>文檔</h1> },
    async prepare({ services: { customData } }) {
      const made = await customData.makeTable({
        name: '訂單',
        fields: {
          備註: { type: 'string' },
          標籤: { type: 'string', is_multiple: true },
          狀態: { type: 'select', is_multiple: true, choices: { 未付: 'orange', 已付: 'green' } },
        },
        rows,
      });
      ({ tableId, fieldIds } = made);
      await customData.makeView({ id: VIEW, kind: 'dataset', tableId, name: '全部訂單' });
    },
  });
  const { site } = app;
  return {
    ...app,
    tableId,
    stored: () => site.tables.customRows.where({ tableId }),
    // Gives one entry for each row, in the form of a list. A row without the field counts as an
    // empty list, so a cleared field and one that was never set look the same.
    valuesOf: async (name: string) =>
      (await site.tables.customRows.where({ tableId })).map(({ values }) => values[fieldIds[name]!] ?? []),
    starts: async () => (await site.askedFor(startBulkChangeEndpoint)).map(({ body }) => body as object),
  };
}

/**
 * Three of the ten titles contain 潮, namely 潮汐, 潮間帶 and 退潮, so a search for it has to leave 3
 * rows.
 */
const TITLES = ['潮汐', '潮間帶', '退潮', '燈塔', '海圖', '船歌', '漁港', '鹽田', '沙洲', '防波堤'];
const TRASHED = TITLES.map((title) => ({ title, trashedAt: '2026-07-01T00:00:00Z' }));

test('after a search in the 垃圾桶, all rows can only be selected once they are read, and 永久刪除 deletes the selected row', async () => {
  // The eleventh row is not in the 垃圾桶. The page therefore counts 1 row at first and 10 after the
  // filter is changed, so the two states cannot be confused.
  const { site, stored } = await openOrders([...TRASHED, { title: '留著' }]);
  await expect.element(rowCount()).toHaveTextContent('共 1 列');
  await button('篩選').click();
  await page.getByRole('combobox', { name: '資料狀態' }).click();
  await page.getByRole('option', { name: '垃圾桶' }).click();
  await userEvent.keyboard('{Escape}');
  await expect.element(rowCount()).toHaveTextContent('共 10 列');

  // This is a window of 1280 px at 200 % zoom, with the filter's badge in the toolbar.
  onTestFinished(() => page.viewport(1280, 800));
  await page.viewport(640, 400);
  await expect.element(button('資料集設定')).toBeInViewport({ ratio: 1 });
  // In a small window, the search box gives way to the name of the view.
  await page.viewport(800, 600);
  const name = await page.getByRole('heading', { level: 1 }).findElement();
  // A name that is cut off has a larger `scrollWidth` than `clientWidth`. Equal widths mean that
  // it fits.
  expect(name.scrollWidth).toBe(name.clientWidth);
  await page.viewport(1280, 800);

  // An incomplete composition is not searched.
  await searchBox().click();
  stopTime();
  await compose('ㄔ');
  // The wait gives a delayed search the time to start. Without it, the check of the requests below
  // would pass even if the half-composed text were searched a moment later.
  await passTime(1000);
  await compose('ㄔㄠˊ');
  await passTime(1000);
  await endComposing('潮');
  await passTime(1000);
  await expect.element(rowCount()).toHaveTextContent('共 3 列');
  const reads = await site.askedFor(rowsListEndpoints.rows);
  // The set ignores repeated reads. The reads before the search have no search text, and a read
  // for ㄔ or ㄔㄠˊ would add a third member and fail the test.
  expect(new Set(reads.map(({ query }) => query.search))).toEqual(new Set([undefined, '潮']));
  await everyRow().click();
  // The selection covers the 3 rows that were found, not the 10 in the 垃圾桶.
  await expect.element(selected()).toHaveTextContent('已選取 3 列');
  await button('取消選取').click();

  // The search is cleared, but its rows cannot be read, so no row can be selected.
  const stop = await site.disturb({ path: rowsListEndpoints.rows.path, cut: true });
  await button('清除搜尋').click();
  await passTime(1000);
  await expect.element(page.getByRole('alert')).toHaveTextContent('讀取資料失敗');
  // The last rows that were read belong to the search for 潮, but the cleared search stands for all
  // ten.
  await expect.element(everyRow()).toBeDisabled();
  // The connection has to work again first, or the second try would fail like the first.
  await stop();
  await button('再試一次').click();

  await page.getByRole('checkbox', { name: '選取「退潮」' }).click();
  await button('永久刪除').click();
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('永久刪除 1 列？');
  await page.getByTestId('bulk-step-confirm').click();
  // Ten trashed rows and one other were made, and `stored` counts them all, so 10 remain after one
  // is deleted.
  await expect.poll(async () => (await stored()).length).toBe(10);
  await expect.element(page.getByText('永久刪除完成')).toBeVisible();
});

test('the message about a failed read disappears once the page has read the rows by itself', async () => {
  const { site, connect, stored } = await openOrders(TITLES.map((title) => ({ title })));
  await expect.element(rowCount()).toHaveTextContent('共 10 列');
  await connect();
  const stop = await site.disturb({ path: rowsListEndpoints.rows.path, answer: { status: 500 } });
  await searchBox().fill('潮');
  await passTime(1000);
  const line = page.getByTestId('dataset-error-line');
  await expect.element(line).toHaveTextContent('讀取資料失敗');
  // Reads have to succeed again before the edit, because the read that follows it would otherwise
  // fail too.
  await stop();
  const [row] = await stored();
  // Nobody presses 再試一次 here. The colleague's edit makes the page read again, and as 潮 is still in
  // the search box, 3 of the ten rows are expected.
  await site.services.customData.edit(row!.id, { values: { 備註: '同事寫的' } });
  await expect.element(rowCount()).toHaveTextContent('共 3 列');
  await expect.element(line).not.toBeInTheDocument();
});

test('編輯欄位 sets a field of every row except for the deselected ones, even if the input still has the focus', async () => {
  const { site, valuesOf, starts } = await openOrders(
    TITLES.map((title) => ({ title, values: { 備註: '舊' } })),
  );
  // All ten rows are selected and two are then taken out, which leaves 8.
  await everyRow().click();
  await page.getByRole('checkbox', { name: '選取「退潮」' }).click();
  await page.getByRole('checkbox', { name: '選取「燈塔」' }).click();
  await expect.element(selected()).toHaveTextContent('已選取 8 列');

  await button('編輯欄位').click();
  const apply = page.getByTestId('bulk-field-apply');
  // No field is picked yet, so there is neither a ready value nor any typing.
  await expect.element(apply).toBeDisabled();
  await page.getByRole('combobox', { name: '欄位' }).click();
  await page.getByRole('option', { name: '備註' }).click();
  await expectAccessible(page.getByRole('dialog'));
  await page.getByRole('textbox', { name: '備註' }).click();
  // The focus stays in the input, so the dialog knows only that something is being typed. The
  // click on the apply button ends the typing, and the text has to be reported in time for that
  // same click.
  await userEvent.keyboard('七月出貨');

  // The site refuses, and the dialog keeps everything. Then the site starts the change, but its response is lost.
  const { path } = startBulkChangeEndpoint;
  await site.disturb({ path, answer: { status: 422, body: { message: '現在太忙了。' } }, times: 1 });
  await apply.click();
  await expect.element(page.getByTestId('bulk-field-error')).toHaveTextContent('現在太忙了。');
  await site.disturb({ path, loseResponse: true, times: 1 });
  await apply.click();
  // Each row holds a list of values, so the lists are joined before counting. The two deselected
  // rows must keep 舊, and 8 is therefore the exact number and not a minimum.
  await expect
    .poll(async () => (await valuesOf('備註')).flat().filter((words) => words === '七月出貨'))
    .toHaveLength(8);
  // The lost response must not keep the dialog open, since the change did start.
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await expect.element(rowCount()).toHaveTextContent('共 10 列');
  // Only the last start is compared, whatever was sent before it, and keys that are not listed
  // here are ignored. `matching` shows that the rows were selected as all that match.
  expect((await starts()).at(-1)).toMatchObject({
    matching: true,
    view: 'rows',
    mode: 'replace',
  });
  await expect.element(page.getByText('七月出貨').first()).toBeVisible();
});

test('編輯欄位 does not change a row that a colleague has added since the dialog was opened', async () => {
  const { site, connect, tableId, valuesOf } = await openOrders([{ title: '甲' }, { title: '乙' }]);
  await connect();
  await everyRow().click();
  await button('編輯欄位').click();
  await page.getByRole('combobox', { name: '欄位' }).click();
  await page.getByRole('option', { name: '備註' }).click();
  await page.getByRole('textbox', { name: '備註' }).click();
  await userEvent.keyboard('已結案');
  // The selection stands for all matching rows and not for the two that were there, so the new row
  // joins it.
  const added = await site.services.customData.addRow(tableId, { title: '丙' });
  // Only a change of an existing row is reported to open pages.
  await site.services.customData.edit(added, { title: '丁' });
  await expect.element(selected()).toHaveTextContent('已選取 3 列');

  const apply = page.getByTestId('bulk-field-apply');
  // The dialog was opened for 2 rows and the selection now has 3. The first click must change
  // nothing and only tell the new number.
  await apply.click();
  await expect.element(page.getByTestId('bulk-field-error')).toHaveTextContent('現在是 3 列');
  expect((await valuesOf('備註')).flat()).toEqual([]);
  await expect.element(page.getByRole('dialog', { name: '編輯 3 列' })).toBeVisible();
  // The title now says 3 rows, so a second click agrees to that number, and the colleague's row is
  // changed as well.
  await apply.click();
  await expect.poll(async () => (await valuesOf('備註')).flat()).toEqual(['已結案', '已結案', '已結案']);
});

test('編輯欄位 stays open if somebody deletes the 資料集 behind it', async () => {
  const { site } = await openOrders([{ title: '甲' }, { title: '乙' }]);
  await page.getByRole('checkbox', { name: '選取「甲」' }).click();
  await button('編輯欄位').click();
  await page.getByRole('combobox', { name: '欄位' }).click();
  await page.getByRole('option', { name: '備註' }).click();
  const value = page.getByRole('textbox', { name: '備註' });
  await value.click();
  await userEvent.keyboard('已結案');
  // The view is removed while the page is offline, so the page finds out only once it is online
  // again.
  setOnline(false);
  await site.tables.tableViews.remove(VIEW);
  setOnline(true);
  // The toolbar's count goes away with the view, but the dialog has to keep the text that was
  // typed.
  await expect.element(selected()).not.toBeInTheDocument();
  await expect.element(value).toHaveValue('已結案');
  await page.getByTestId('bulk-field-apply').click();
  await expect.element(page.getByTestId('bulk-field-error')).toBeVisible();
});

test('a typed value is discarded only after a question, a field can be cleared, and no key closes the dialog while the change is being started', async () => {
  const { site, valuesOf, asked } = await openOrders([
    { title: '潮汐', values: { 狀態: ['未付'] } },
    { title: '燈塔' },
  ]);
  await page.getByRole('checkbox', { name: '選取「潮汐」' }).click();
  await button('編輯欄位').click();
  await page.getByRole('combobox', { name: '欄位' }).click();
  await page.getByRole('option', { name: '標籤' }).click();
  await page.getByRole('dialog').getByRole('textbox', { name: '標籤' }).click();
  // Enter turns the text into a chip, so no input holds unsaved text when Escape is pressed. The
  // dialog must still ask, because the value differs from the one it started with.
  await userEvent.keyboard('急件{Enter}{Escape}');
  await expect.poll(() => asked).toHaveLength(1);
  // The answer is no, so the dialog stays open for the next steps.
  asked.pop()!.answer(false);

  await page.getByRole('combobox', { name: '欄位' }).click();
  await page.getByRole('option', { name: '狀態' }).click();
  const apply = page.getByTestId('bulk-field-apply');
  await page.getByRole('radio', { name: '加入' }).click();
  // The value typed for 標籤 does not move to 狀態, so there is nothing to add yet.
  await expect.element(apply).toBeDisabled();
  await page.getByRole('radio', { name: '清空' }).click();
  // Clearing needs no value, so the input for it is gone.
  await expect.element(page.getByTestId('bulk-field-value')).not.toBeInTheDocument();

  // Holding the request keeps the dialog busy for as long as the checks below need.
  const held = await site.hold(startBulkChangeEndpoint);
  await apply.click();
  await held.arrived();
  await expect.element(apply).toHaveTextContent('處理中…');
  // The running change would not include this choice.
  expect((await page.getByRole('radio', { name: '加入' }).findElement()).closest('[inert]')).not.toBeNull();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('dialog')).toBeVisible();
  await held.release();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  // Only the first row proves the clearing, as it had 未付. The second never had a value and reads
  // as an empty list anyway.
  await expect.poll(() => valuesOf('狀態')).toEqual([[], []]);
  await expect.element(rowCount()).toBeVisible();
});

test('a bulk change that the site refuses after the person went to another app is told there', async () => {
  const { site, router } = await openOrders([{ title: '潮汐' }, { title: '燈塔' }]);
  await page.getByRole('checkbox', { name: '選取「潮汐」' }).click();
  await button('丟到垃圾桶').click();
  const { method, path } = startBulkChangeEndpoint;
  await site.disturb({ method, path, answer: { status: 422, body: { message: '現在太忙了。' } } });
  // The refusal is held back, so that the person can leave between the request and its answer.
  const held = await site.hold(startBulkChangeEndpoint);
  await page.getByTestId('bulk-step-confirm').click();
  await held.arrived();
  // The navigation is not awaited. The heading of the other app shows that it has finished.
  void router.navigate('/document');
  await expect.element(page.getByRole('heading', { name: '文檔' })).toBeVisible();
  await held.release();
  // The dialog is no longer there to show the error, so the message has to name the question that
  // was refused.
  await expect.element(page.getByText('「將 1 列丟到垃圾桶？」：現在太忙了。')).toBeVisible();
});
