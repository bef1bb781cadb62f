/*
 * Runs the whole app in a browser against seeded data and checks what a person sees, what the
 * address says and which requests reach the site. `openApp` returns the handles for this: `path`
 * and `router` for the address, `site` for the requests, and `asked` for the questions put to the
 * person. A test makes the site fail with `disturb`, keeps a request pending with `hold`, and cuts
 * the connection with `setOnline`. Reads and saves take time, so most checks wait with
 * `expect.element` or `expect.poll`; a plain `expect` looks once, at a state that must already be
 * there.
 */
import { rowEndpoints } from '@velmora/core/custom-data/row/row-endpoints';
import { tableEndpoints } from '@velmora/core/custom-table/table/table-endpoints';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { NEW_ITEM_REQUEST } from '@velmora/shell/new-item-request';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { setOnline } from '@velmora/test-kit/set-online';
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import {
  SEEDED_ROWS,
  SEEDED_TABLES,
  SEEDED_VIEWS,
} from '../../../practice-site/src/features/custom-data/seed/seeded-tables';
import DatasetApp from './dataset-app';

const { allBooks } = SEEDED_VIEWS;
const AT_BOOKS = `/dataset/${allBooks}`;
const heading = () => page.getByRole('heading', { level: 1 });
/**
 * The exact match keeps a short name such as 關閉 from also finding buttons whose longer names
 * contain it.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const noView = () => page.getByText('先從左邊選一個資料集');
/**
 * Without a name this finds whatever dialog is open, so `box()` can also show that none is left.
 */
const box = (name?: string) => page.getByRole('dialog', { name });

const openBookshop = (at = AT_BOOKS) => openApp({ app: DatasetApp, at, seed: ['customData'] });

test('the address names the view and the open row, and Back leaves both', async () => {
  // The address is tidied on arrival: the slash at the end goes and the query stays, so
  // `/dataset/?x=1` becomes `/dataset?x=1`.
  const { path, router } = await openBookshop('/dataset/?x=1');
  await expect.poll(() => location.pathname + location.search).toBe('/dataset?x=1');
  await expect.element(noView()).toBeVisible();

  await button('全部書籍').click();
  await expect.element(heading()).toHaveTextContent('全部書籍');
  await expect.poll(path).toBe(AT_BOOKS);
  await expect.element(page.getByTestId('row-count')).toHaveTextContent('共 7 列');
  await expectAccessible();

  await button('開啟').first().click();
  await expect.element(box()).toBeVisible();
  // A string given to `toMatch` is looked for as a part of the text, so any row id after `/data/`
  // passes.
  expect(path()).toMatch(`${AT_BOOKS}/data/`);
  // The view and the open row are separate steps in the history. The first step back closes the
  // dialog, and the second one leaves the view.
  void router.navigate(-1);
  await expect.element(box()).not.toBeInTheDocument();
  void router.navigate(-1);
  await expect.element(noView()).toBeVisible();

  void router.navigate(`${AT_BOOKS}/data/${SEEDED_ROWS.harbour}`);
  await expect.element(box('漁港的早晨')).toBeVisible();

  // A row in the trash brings up a message, while the dialog of the row before it is still there
  // to be closed. Closing it must lead to the address of the view, not to that of either row.
  void router.navigate(`${AT_BOOKS}/data/${SEEDED_ROWS.trashed}`);
  await expect.element(page.getByText(/^這筆資料打不開/)).toBeVisible();
  await box('漁港的早晨').getByRole('button', { name: '關閉' }).click();
  await expect.element(box()).not.toBeInTheDocument();
  expect(path()).toBe(AT_BOOKS);

  // An address that does not fit the pattern of view and row falls back to the start of the app.
  void router.navigate('/dataset/no//such');
  await expect.poll(path).toBe('/dataset');
});

test('lists that cannot be read are not shown as empty, and the next attempt opens what the address names', async () => {
  const { path } = await openApp({
    app: DatasetApp,
    at: AT_BOOKS,
    seed: ['customData'],
    // Only the first read of the tables fails. The press on 再試一次 therefore gets a real answer, and
    // the view in the address can open without being picked again.
    prepare: ({ disturb }) => disturb({ path: tableEndpoints.list.path, answer: { status: 500 }, times: 1 }),
  });
  await expect.element(page.getByRole('alert')).toHaveTextContent('讀取失敗');
  await expect.element(page.getByText('（沒有）').first()).not.toBeInTheDocument();
  await button('再試一次').click();
  await expect.element(heading()).toHaveTextContent('全部書籍');
  expect(path()).toBe(AT_BOOKS);
});

test('offline the rows can be read, and nothing can be changed', async () => {
  await openBookshop();
  await expect.element(page.getByText('漁港的早晨')).toBeVisible();
  // Waits until the controls for editing are drawn. Otherwise the checks below that controls are
  // gone could pass just because they had not appeared yet.
  await expect.element(page.getByTestId('add-row')).toBeVisible();
  // Measures each row in whole pixels, so that fractions of a pixel do not count as a change. The
  // heights from before the connection is lost are compared with those after it, because controls
  // that disappear must not make the rows jump.
  const heights = () =>
    page
      .getByTestId('row-line')
      .elements()
      .map((line) => Math.round(line.getBoundingClientRect().height));
  const online = heights();
  setOnline(false);
  await expect.element(page.getByTestId('offline-view-banner')).toHaveTextContent('目前離線，只能閱讀');
  // Going offline affects the controls in different ways: these are removed, the search box and 排序
  // stay but are disabled, and the settings button still works.
  for (const control of ['corner-buttons', 'column-menu']) {
    await expect.element(page.getByTestId(control).first()).not.toBeInTheDocument();
  }
  await expect.element(page.getByRole('searchbox', { name: '搜尋資料列' })).toBeDisabled();
  await expect.element(button('排序')).toBeDisabled();
  await expect.element(page.getByTestId('grid-bar-settings')).toBeEnabled();
  await expect.element(page.getByRole('checkbox', { name: /選取/ }).first()).not.toBeInTheDocument();
  expect(heights()).toEqual(online);
  setOnline(true);
  await expect.element(page.getByTestId('add-row')).toBeVisible();
});

test('long names of people, choices and linked rows make no row taller', async () => {
  await page.viewport(4000, 800);
  // Six characters repeated 20 times give a name of 120 characters, far too long for an ordinary
  // cell.
  const name = '名字很長的人'.repeat(20);
  await openApp({
    app: DatasetApp,
    at: AT_BOOKS,
    seed: ['customData'],
    // The names are changed before the app reads them: those of all people, and the titles of all
    // rows in the publishers table.
    async prepare({ tables }) {
      for (const { id } of await tables.people.all()) await tables.people.patch(id, { name });
      for (const { id } of await tables.customRows.where({ tableId: SEEDED_TABLES.publishers }))
        await tables.customRows.patch(id, { title: name });
    },
  });
  await expect.element(page.getByText('漁港的早晨')).toBeVisible();
  const lines = page.getByTestId('row-line').elements();
  // Proves that a long name really is in the first row. Without this the height check could pass
  // on rows that show none of the long names.
  expect(lines[0]!.textContent).toContain(name);
  for (const line of lines) expect(line.getBoundingClientRect().height).toBeLessThan(40);
});

test('another 資料集 is seen from its first column', async () => {
  await page.viewport(1000, 800);
  // Registered before the steps that can fail, so the later tests get the usual window size even
  // if this one stops early.
  onTestFinished(() => page.viewport(1280, 800));
  await openBookshop();
  await expect.element(page.getByText('漁港的早晨')).toBeVisible();
  // Looks the box up again on each call, because the element may be another one after the change
  // of view.
  const scrollBox = () => page.getByTestId('grid-scroll-box').findElement();
  (await scrollBox()).scrollLeft = 700;
  await button('出版社').click();
  await expect.element(heading()).toHaveTextContent('出版社');
  const { scrollLeft, scrollWidth, clientWidth } = await scrollBox();
  // The second grid must itself be wide enough to scroll. If it fitted its box, `scrollLeft` would
  // be 0 whatever the app did.
  expect(scrollWidth).toBeGreaterThan(clientWidth);
  expect(scrollLeft).toBe(0);
});

test('offline, no view can be created from the empty screen', async () => {
  await openBookshop('/dataset');
  await expect.element(page.getByText('或建立一個新的')).toBeVisible();
  setOnline(false);
  await expect.element(page.getByText('或建立一個新的')).not.toBeInTheDocument();
  await expect.element(noView()).toBeVisible();
});

test('text typed in a cell is kept if the connection is lost for a moment, and is saved once afterwards', async () => {
  const { site } = await openBookshop();
  await page.getByText('漁港的早晨').click();
  await userEvent.keyboard('，再版');
  setOnline(false);
  await expect.element(page.getByTestId('offline-view-banner')).toBeVisible();
  // Enter is pressed while offline, so the editor must stay open with the full text. Once the
  // connection is back it closes without another key press.
  await userEvent.keyboard('了{Enter}');
  const editor = page.getByTestId('cell-editor').getByRole('textbox');
  await expect.element(editor).toHaveValue('漁港的早晨，再版了');
  setOnline(true);
  await expect.element(editor).not.toBeInTheDocument();
  await expect.element(page.getByText('漁港的早晨，再版了')).toBeVisible();
  await expect.poll(() => site.askedFor(rowEndpoints.update)).toHaveLength(1);
});

test('a value that is still being saved is also shown after the person has been in another app', async () => {
  const { site, router } = await openApp({
    app: DatasetApp,
    at: AT_BOOKS,
    seed: ['customData'],
    apps: { calendar: () => <h1>行事曆</h1> },
  });
  // The hold must be in place before the edit, or the update could be answered before the person
  // leaves the app.
  const held = await site.hold(rowEndpoints.update);
  await page.getByText('漁港的早晨').click();
  await userEvent.keyboard('，再版{Enter}');
  // Waits until the request has reached the site, so that the change of app happens in the middle
  // of the save.
  await held.arrived();
  void router.navigate('/calendar');
  await expect.element(heading()).toHaveTextContent('行事曆');
  void router.navigate(-1);
  // The text is matched as a part, so this finds the cell with the old title as well as with the
  // new one. The checks on its content tell the two apart.
  const shown = page.getByText('漁港的早晨');
  await expect.element(shown).toHaveTextContent('漁港的早晨，再版');

  await held.release();
  // `dispatchEvent` returns false if a listener cancels the event, which is how a page asks before
  // it closes. True therefore means that no unsaved work is left, so the save has ended.
  await expect.poll(() => window.dispatchEvent(new Event('beforeunload', { cancelable: true }))).toBe(true);
  expect((await shown.findElement()).textContent).toBe('漁港的早晨，再版');
});

test('a row can be edited in its dialog while a value from the grid is still being saved', async () => {
  const { site } = await openBookshop();
  const held = await site.hold(rowEndpoints.update);
  await page.getByText('漁港的早晨').click();
  await userEvent.keyboard('，再版{Enter}');
  await held.arrived();
  // The row is found by its new title although the update is still held, so the grid must already
  // show the pending value.
  const line = page.getByTestId('row-line').filter({ hasText: '漁港的早晨，再版' });
  await line.getByRole('button', { name: '開啟' }).click();
  const title = box().getByRole('textbox', { name: '標題' });
  await title.click();
  // Typing at the end adds to the pending title, which gives 漁港的早晨，再版三次. A dialog that had started
  // from the stored title would lack 再版.
  await userEvent.keyboard('{End}三次');
  await expect.element(title).toHaveValue('漁港的早晨，再版三次');
  await held.release();
  await expect.element(page.getByTestId('row-save-hint')).toHaveTextContent('已儲存');
  await button('關閉').click();
  await expect.element(page.getByText('漁港的早晨，再版三次')).toBeVisible();
});

test('text in an open cell is saved when the window closes, which asks first if the site cannot be reached', async () => {
  const { site } = await openBookshop();
  // Turns the result around: a cancelled event makes `dispatchEvent` return false, so true here
  // means that the page asks the person first.
  const asksBeforeClosing = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  await page.getByText('漁港的早晨').click();
  // An open cell without a change is not unsaved work.
  expect(asksBeforeClosing()).toBe(false);
  await userEvent.keyboard('，再版');
  setOnline(false);
  await expect.element(page.getByTestId('offline-view-banner')).toBeVisible();
  expect(asksBeforeClosing()).toBe(true);
  setOnline(true);
  await expect.element(page.getByTestId('add-row')).toBeVisible();
  // With the connection back the page no longer asks, although the text is still in the open cell,
  // because it can be sent while the page closes.
  await expect.poll(asksBeforeClosing).toBe(false);

  // Stands for the closing of the window. The list that follows has one entry, so the text must be
  // sent exactly once.
  window.dispatchEvent(new Event('pagehide'));
  await expect
    .poll(async () => (await site.askedFor(rowEndpoints.update)).map(({ body }) => body))
    .toEqual([expect.objectContaining({ title: '漁港的早晨，再版' })]);
});

test('a sign-out waits for the text of a cell, and asks only if the site refuses it', async () => {
  const { site } = await openBookshop();
  const asked: string[] = [];
  // Records the question and answers no. `push` returns the new length, which is at least 1, so
  // the comparison with 0 is always false.
  const ask = async (question: string) => asked.push(question) < 0;
  // With 200 the save succeeds and the sign-out may go on without a question, which gives `[true,
  // 0]`. With 422 the save is refused, one question is asked and answered with no, which gives
  // `[false, 1]`.
  for (const status of [200, 422]) {
    await page.getByText('漁港的早晨').click();
    await userEvent.keyboard('，再版');
    if (status === 422) await site.disturb({ path: rowEndpoints.update.path, answer: { status }, times: 1 });
    // The click takes the focus out of the cell. `mayLeave` is then called without waiting for the
    // save, so it has to do the waiting itself.
    await heading().click();
    const leaves = pageUnsavedWork.mayLeave('sign-out', { ask });
    // The array is evaluated from left to right, so the questions are counted after `leaves` has
    // settled.
    expect([await leaves, asked.length]).toEqual(status === 200 ? [true, 0] : [false, 1]);
  }
});

test("text in a field of a row's dialog is saved when the window closes, which only asks if it is offline", async () => {
  const { site } = await openBookshop();
  const line = page.getByTestId('row-line').filter({ hasText: '漁港的早晨' });
  await line.getByRole('button', { name: '開啟' }).click();
  await box().getByRole('spinbutton', { name: '定價' }).click();
  await userEvent.keyboard('{Control>}a{/Control}321');
  // Not turned around as in the test of the cell: true means here that the window closes without a
  // question.
  const closes = () => window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  expect(closes()).toBe(true);
  setOnline(false);
  expect(closes()).toBe(false);
  setOnline(true);
  window.dispatchEvent(new Event('pagehide'));
  await expect
    .poll(async () => JSON.stringify(await site.askedFor(rowEndpoints.saveValues)))
    .toContain('321');
});

test('a new row keeps its dialog while it is saved, and 新增資料集資料 in the menu opens one dialog for each press', async () => {
  const { router, path } = await openBookshop();
  await expect.element(page.getByText('漁港的早晨')).toBeVisible();
  await button('新增資料').click();
  await page.getByRole('textbox', { name: '標題' }).click();
  await userEvent.keyboard('鯨豚');
  await expect.element(page.getByTestId('row-save-hint')).toHaveTextContent('已儲存');
  // Typed without another click after the first save. The field must therefore have kept its focus
  // and its text when the new row was stored.
  await userEvent.keyboard('圖鑑');
  // Closes without waiting for the second save. The full title must still reach the grid.
  await button('關閉').click();
  await expect.element(page.getByTestId('row-count')).toHaveTextContent('共 8 列');
  await expect.element(page.getByText('鯨豚圖鑑')).toBeVisible();

  // The request for a new row travels in the state of the navigation and not in the address, so
  // the path stays that of the view.
  void router.navigate(AT_BOOKS, { state: NEW_ITEM_REQUEST });
  await expect.element(box()).toBeVisible();
  expect(path()).toBe(AT_BOOKS);
  await button('關閉').click();
  // The first press shows which required cards are still empty.
  await button('關閉').click();
  await expect.element(box()).not.toBeInTheDocument();
  // React Router keeps the state of a navigation in `usr`. Null shows that the request has been
  // used up, so it cannot open another dialog later.
  expect(history.state.usr).toBeNull();
});

test('text that cannot be saved because the required title is empty is kept until the person discards it', async () => {
  const { asked, router, path, site } = await openBookshop('/dataset');
  const asksBeforeClosing = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  // Takes one step back and answers the question that this raises: false stays, true leaves. The
  // answered question is taken off the list, so the next call can again wait for exactly one.
  const goBackAndAnswer = async (answer: boolean) => {
    const from = path();
    void router.navigate(-1);
    await expect.poll(() => asked.length).toBe(1);
    asked.pop()!.answer(answer);
    // The browser has gone back already, and must return before the next step back.
    if (!answer) await expect.poll(path).toBe(from);
  };
  await button('全部書籍').click();
  await button('新增資料').click();
  await page.getByTestId('row-body').getByRole('textbox').click();
  await userEvent.keyboard('第一章{Enter}第二章');
  await goBackAndAnswer(false);
  await expect.element(page.getByText('第二章')).toBeVisible();
  expect(asksBeforeClosing()).toBe(true);
  await goBackAndAnswer(true);
  await expect.element(box()).not.toBeInTheDocument();
  expect(asksBeforeClosing()).toBe(false);

  // The confirmed step back led to `/dataset`, so this address comes directly after it in the
  // history. That is why the last step back ends at `/dataset` and not at the view.
  void router.navigate(`${AT_BOOKS}/data/${SEEDED_ROWS.harbour}`);
  await page.getByRole('textbox', { name: '標題' }).fill('');
  // The phone number is valid, but it has to wait as long as the title is empty. Filling in the
  // title lets the save go out.
  await page.getByRole('textbox', { name: '訂書電話' }).fill('0912 345 678');
  await goBackAndAnswer(false);
  await expect.element(page.getByRole('textbox', { name: '訂書電話' })).toHaveValue('0912 345 678');
  await page.getByRole('textbox', { name: '標題' }).fill('漁港的晚上');
  await expect.poll(() => site.askedFor(rowEndpoints.update)).not.toEqual([]);
  await expect.element(page.getByTestId('row-save-hint')).toHaveTextContent('已儲存');
  void router.navigate(-1);
  await expect.element(box()).not.toBeInTheDocument();
  // An empty `asked` shows that the last step back raised no question, since everything had been
  // saved.
  expect([asked, path()]).toEqual([[], '/dataset']);
});

test('a row that the site refuses to delete stays in the grid with the reason, and a deleted one leaves it', async () => {
  const { site } = await openBookshop();
  const line = page.getByRole('row').filter({ hasText: '漁港的早晨' });
  const trash = async () => {
    await line.getByRole('button', { name: '開啟' }).click();
    const lastStep = box('漁港的早晨').getByRole('button', { name: '丟到垃圾桶' });
    await expect.element(lastStep).toBeVisible();
    // Reaches the button by keyboard, backwards from where the dialog puts the focus when it
    // opens. The check that follows makes sure that Enter presses this button and no other.
    await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
    await expect.element(lastStep).toHaveFocus();
    await userEvent.keyboard('{Enter}');
    await expect.element(box()).not.toBeInTheDocument();
  };
  // Only the first attempt is refused, so the same steps succeed the second time and the count
  // goes from 7 to 6.
  await site.disturb({ path: rowEndpoints.trash.path, answer: { status: 403 }, times: 1 });
  await trash();
  const toast = page.getByRole('listitem').filter({ hasText: '你沒有權限這麼做。' });
  await expect.element(toast).toBeVisible();
  await expect.element(line).toBeVisible();
  // The toast covers the toolbar of the dialog.
  await toast.getByRole('button', { name: '關閉' }).click();
  await trash();
  await expect.element(line).not.toBeInTheDocument();
  // The pressed button was removed with its row, so the next row has the focus.
  await expect.element(page.getByRole('row').filter({ hasText: '給孩子的地圖' })).toHaveFocus();
  await expect.element(page.getByTestId('row-count')).toHaveTextContent('共 6 列');
});
