/*
 * Browser tests that drive the whole board app against a seeded practice site. Each test mounts
 * BoardApp at an address through openBoard, which hands back tools such as path, router and site,
 * then operates the page by role, name or test id. Most expectations retry until the page catches
 * up, so navigation is started without waiting for it. Failures and races are produced by making
 * the site answer wrongly, by holding a request or by switching the connection off and on. The
 * locators use names from the seeded data and the interface, so a change of either breaks them.
 */
import { EDITED_GONE } from '@velmora/core/custom-table/table-edit/table-edit-save';
import { rowEndpoints } from '@velmora/core/custom-data/row/row-endpoints';
import { rowsListEndpoints } from '@velmora/core/custom-data/rows-list/rows-list-endpoints';
import { viewEndpoints } from '@velmora/core/table-view/view-endpoints';
import { tableEndpoints } from '@velmora/core/custom-table/table/table-endpoints';
import { NEW_ITEM_REQUEST } from '@velmora/shell/new-item-request';
import { openApp, type OpenAppOptions } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { setOnline } from '@velmora/test-kit/set-online';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { SEEDED_VIEWS } from '../../../practice-site/src/features/custom-data/seed/seeded-tables';
import BoardApp from './board-app';

const AT_PICKS = `/board/${SEEDED_VIEWS.picks}`;
/**
 * The whole name must match. By default a part is enough, so a short name could find several
 * buttons, and a click on such a locator fails.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const heading = () => page.getByRole('heading', { level: 1 });
/**
 * Without a name this matches any dialog, so `box()` being absent means that no dialog is open.
 */
const box = (name?: string) => page.getByRole('dialog', { name });
/**
 * Matches by contained text, in the body of the card as well as in its title.
 */
const card = (title: string) => page.getByTestId('board-card').filter({ hasText: title });

/**
 * The options are spread last, so a test can replace the seed as well as add to the setup.
 */
const openBoard = (at = '/board', options: Partial<OpenAppOptions> = {}) =>
  openApp({ app: BoardApp, at, seed: ['customData'], ...options });

beforeEach(() => page.viewport(1280, 800));

test('the address names the picked view and the open row, and Back leaves both', async () => {
  const { path, router } = await openBoard('/board/?x=1');
  // The slash at the end is dropped, but the query has to survive.
  await expect.poll(() => location.pathname + location.search).toBe('/board?x=1');
  await expect.element(button('所有看板')).toHaveAttribute('aria-current', 'true');
  await expect.element(card('盤點')).toBeVisible();
  await expectAccessible();

  await button('選書').click();
  await expect.element(heading()).toHaveTextContent('選書');
  await expect.poll(path).toBe(AT_PICKS);
  // This card was among those of all boards, so its absence shows that the list was really
  // narrowed to the picked view.
  await expect.element(card('盤點')).not.toBeInTheDocument();
  // A body contains only the picture's path, to which the app must add the address of the site.
  const picture = () => card('燈塔管理員').element().querySelector('img')!;
  // The natural width stays 0 until a picture has loaded, so a path that leads nowhere would fail
  // here.
  await expect.poll(() => picture().naturalWidth).toBeGreaterThan(0);
  await card('燈塔管理員').click();
  await expect.element(box('燈塔管理員')).toBeVisible();
  // With a string, toMatch checks for containment, so the id of the row after /data/ does not
  // matter.
  expect(path()).toMatch(`${AT_PICKS}/data/`);
  // The row and the view are separate steps in the history: the first step back closes the dialog,
  // the second leaves the view.
  void router.navigate(-1);
  await expect.element(box()).not.toBeInTheDocument();
  void router.navigate(-1);
  await expect.element(heading()).toHaveTextContent('所有看板');
  void router.navigate('/board/no//such');
  await expect.poll(path).toBe('/board');
});

test('the dialog of a new row, which has no address yet, closes when the person goes back to another board', async () => {
  const { router } = await openBoard();
  await button('選書').click();
  await expect.element(heading()).toHaveTextContent('選書');
  await button('新增資料').click();
  await expect.element(box()).toBeVisible();
  // The open dialog is no step in the history, so a single step back already leaves the board and
  // has to take the dialog with it.
  void router.navigate(-1);
  await expect.element(box()).not.toBeInTheDocument();
});

test('a failed read of the tables and views, or of the cards, is not shown as an empty board', async () => {
  // Assigned inside prepare, so it can be called only after openBoard has resolved.
  let cardsCanBeRead!: () => Promise<unknown>;
  await openBoard(AT_PICKS, {
    async prepare({ disturb, tables }) {
      // Eleven characters repeated 8 times give a name of 88, which competes with the search box
      // for the width of the header.
      await tables.tableViews.patch(SEEDED_VIEWS.picks, { name: '今年秋天要放在門口的書'.repeat(8) });
      // Only the first read of the tables fails. The first retry therefore gets past the lists and
      // meets the failure of the cards, which lasts until cardsCanBeRead is called.
      await disturb({ path: tableEndpoints.list.path, answer: { status: 500 }, times: 1 });
      cardsCanBeRead = await disturb({ path: rowsListEndpoints.rows.path, answer: { status: 500 } });
    },
  });
  await expect.element(page.getByRole('alert')).toHaveTextContent('讀取看板的清單失敗');
  await button('再試一次').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('讀取看板的資料失敗');
  // Checked after the alert has appeared; earlier, the empty message could be missing just because
  // nothing had been read yet.
  await expect.element(page.getByTestId('board-empty')).not.toBeInTheDocument();
  await cardsCanBeRead();
  await button('再試一次').click();
  await expect.element(card('燈塔管理員')).toBeVisible();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  // The long name is cut, and not the search box.
  expect((await page.getByRole('searchbox').findElement()).clientWidth).toBeGreaterThan(200);
});

test('if the cards of another board cannot be read, it is not shown as empty', async () => {
  const { site } = await openBoard(AT_PICKS);
  await expect.element(card('燈塔管理員')).toBeVisible();
  // The failure starts only when the first board is on the page, so there are old cards that could
  // wrongly stay after the switch.
  await site.disturb({ path: rowsListEndpoints.rows.path, answer: { status: 500 } });
  await button('活動準備').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('讀取看板的資料失敗');
  await expect.element(card('燈塔管理員')).not.toBeInTheDocument();
  expect(page.getByText('還沒有資料。').query()).toBeNull();
});

test('新增看板資料 in the menu never discards a row that is being written', async () => {
  const { router } = await openBoard(AT_PICKS);
  await expect.element(card('燈塔管理員')).toBeVisible();
  await button('新增資料').click();
  await page.getByRole('textbox', { name: '標題' }).click();
  await userEvent.keyboard('鯨豚');
  // Navigating to the same address with this state stands for the command in the menu. It arrives
  // while the dialog holds text that must not be lost.
  void router.navigate(AT_PICKS, { state: NEW_ITEM_REQUEST });
  await expect.element(page.getByRole('textbox', { name: '標題' })).toHaveValue('鯨豚');
  await expect.element(page.getByTestId('row-save-hint')).toHaveTextContent('已儲存');
  // The dialog stays the same one while the row gets its id.
  await userEvent.keyboard('圖鑑');
  await button('關閉').click();
  await expect.element(card('鯨豚圖鑑')).toBeVisible();
  // Only now the new row from the menu is created.
  await expect.element(box()).toBeVisible();
  // React Router keeps the state of a navigation under `usr`. Null means that the request was used
  // up, so it cannot create another row when this history entry is visited again.
  expect(history.state.usr).toBeNull();
});

test('a save that ends late belongs to the row whose dialog was closed, not to the new one', async () => {
  const { site, router } = await openBoard(AT_PICKS);
  await card('環島慢車').click();
  // A locator is looked up at each use, so this one means the field of the first row now and that
  // of the new row later.
  const title = page.getByRole('textbox', { name: '標題' });
  await title.click();
  // The hold has to be in place before the typing, or the save could get through.
  const held = await site.hold(rowEndpoints.update);
  await userEvent.keyboard('{End}二');
  void router.navigate(-1);
  // Waits until the save of the closed dialog is under way, so that it is surely still open when
  // the new row is started.
  await held.arrived();
  await button('新增資料').click();
  await title.click();
  await userEvent.keyboard('new');
  // The old save ends only now, with the new text already typed. Its answer must not be taken for
  // that of the new row.
  await held.release();
  await expect.element(page.getByTestId('row-save-hint')).toHaveTextContent('已儲存');
  await button('關閉').click();
  await expect.element(card('環島慢車二')).toBeVisible();
  // Exactly one card: the new row was neither lost nor created twice.
  await expect.poll(() => card('new').elements()).toHaveLength(1);
});

test('cards can be grouped if only one view is picked, and offline only their look can be changed', async () => {
  await openBoard();
  await button('排序').click();
  await expect.element(page.getByText('只選一個看板時才能設定群組。')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await button('選書').click();
  await button('排序').click();
  await page.getByRole('combobox', { name: '群組欄位' }).click();
  await page.getByRole('option', { name: '書區' }).click();
  await userEvent.keyboard('{Escape}');
  const columns = page.getByTestId('group-column');
  await expect.element(columns.first()).toHaveTextContent('海洋');
  await expectAccessible();

  setOnline(false);
  await expect.element(page.getByTestId('offline-view-banner')).toBeVisible();
  // Offline the columns give way, but the chosen grouping is kept: they return at the end without
  // being picked again.
  await expect.element(columns.first()).not.toBeInTheDocument();
  await expect.element(page.getByTestId('corner-buttons')).not.toBeInTheDocument();
  await expect.element(page.getByRole('searchbox', { name: '搜尋記事' })).toBeDisabled();
  for (const name of ['篩選', '排序']) await expect.element(button(name)).toBeDisabled();
  await button('瀏覽方式').click();
  await page.getByRole('checkbox', { name: '自動調整看板高度' }).click();
  await expect.element(page.getByRole('checkbox', { name: '自動調整看板高度' })).toBeChecked();
  setOnline(true);
  await expect.element(columns.first()).toBeVisible();
});

test('offline a card has no actions, and its row is read-only until the connection is back', async () => {
  await openBoard(AT_PICKS);
  const archive = card('燈塔管理員').getByRole('button', { name: '封存' });
  // Checked before the connection goes, so that the later absence means something.
  await expect.element(archive).toBeInTheDocument();
  setOnline(false);
  await expect.element(archive).not.toBeInTheDocument();
  await expect.element(card('燈塔管理員')).toBeVisible();

  await card('燈塔管理員').click();
  // The version history is still offered offline, unlike the actions that change the row.
  await expect.element(box('燈塔管理員').getByRole('button', { name: '版本紀錄' })).toBeVisible();
  const title = box().getByRole('textbox', { name: '標題' });
  await expect.element(title).not.toBeInTheDocument();
  for (const name of ['釘選', '封存', '更換資料表', '丟到垃圾桶']) {
    await expect.element(box().getByRole('button', { name })).not.toBeInTheDocument();
  }
  setOnline(true);
  await expect.element(title).toBeVisible();
  await expect.element(box().getByRole('button', { name: '封存' })).toBeVisible();
});

test('the settings of a board decide the titles of its cards, and a new board can be made for another table', async () => {
  const { path } = await openBoard(AT_PICKS);
  await expect.element(card('燈塔管理員')).toBeVisible();
  await button('看板設定').click();
  await expect.poll(path).toBe(`/board/setting/${SEEDED_VIEWS.picks}`);
  await expect.element(box().getByText('看板顏色')).toBeVisible();
  await page.getByRole('combobox', { name: '看板標題' }).click();
  await page.getByRole('option', { name: '書區' }).click();
  // Closes the list of options only; the dialog has to stay open for the save.
  await userEvent.keyboard('{Escape}');
  await button('儲存').click();
  await expect.element(box()).not.toBeInTheDocument();
  // The picked field was added to the title, not put in its place: the card now shows its old
  // title followed by the value 海洋.
  await expect.element(card('燈塔管理員 海洋')).toBeVisible();

  await page.getByTestId('new-view').click();
  await page.getByTestId('source-existing').click();
  await page.getByRole('radio', { name: '活動' }).click();
  await button('確定').click();
  await page.getByRole('textbox', { name: '看板名稱' }).fill('春季活動');
  await button('儲存').click();
  await expect.element(heading()).toHaveTextContent('春季活動');
  // A row that already exists in the chosen table, so the new board shows it without any input.
  await expect.element(card('盤點')).toBeVisible();
});

test.each(['a new table', 'the settings of the board'])(
  'the dialog of %s stays open if somebody deletes the board behind it',
  async (dialog) => {
    const isNew = dialog === 'a new table';
    const { site } = await openBoard(`/board/${SEEDED_VIEWS.preparations}`);
    await expect.element(heading()).toHaveTextContent('活動準備');
    await button(isNew ? '新增看板' : '看板設定').click();
    if (isNew) await page.getByTestId('source-new').click();
    const name = box()
      .getByRole('textbox', { name: isNew ? '資料表名稱' : '名稱' })
      .first();
    await name.click();
    // Selects the whole name first, so the typed text replaces it instead of being added.
    await userEvent.keyboard('{Control>}a{/Control}潮汐');

    // The board is deleted while the app is offline, so the app learns of it only when it reads
    // again after reconnecting.
    setOnline(false);
    await site.tables.tableViews.remove(SEEDED_VIEWS.preparations);
    setOnline(true);
    await expect.element(heading()).toHaveTextContent('所有看板');
    // Leaves time for a dialog that would close a little later than the board changes; without it
    // the next check could pass too early.
    await nextFrames();
    await expect.element(name).toHaveValue('潮汐');
    // The two dialogs end differently: a new table does not depend on the deleted board and is
    // saved, while the settings have nothing left to change and show EDITED_GONE.
    await box().getByRole('button', { name: '儲存' }).click();
    if (isNew) await expect.element(heading()).toHaveTextContent('潮汐');
    else await expect.element(box().getByRole('alert')).toHaveTextContent(EDITED_GONE);
  },
);

test('a board that is missing in the list on the device shows its own cards once the site has listed it', async () => {
  const { site, router } = await openBoard();
  await expect.element(card('盤點')).toBeVisible();
  const listReads = async () => (await site.askedFor(viewEndpoints.board.list)).length;
  // Forces a new read of the list. The count is taken first so that the poll sees this very read,
  // and the banner is awaited so that the app has noticed the loss before the connection returns.
  const reconnect = async () => {
    const before = await listReads();
    setOnline(false);
    await expect.element(page.getByTestId('offline-view-banner')).toBeVisible();
    setOnline(true);
    await expect.poll(listReads).toBeGreaterThan(before);
  };

  // Every read of the list is now answered with an empty one marked as coming from the device,
  // until stop is called.
  const stop = await site.disturb({
    path: viewEndpoints.board.list.path,
    answer: { body: { data: [], from_device: true } },
  });
  await reconnect();
  await expect.element(button('選書')).not.toBeInTheDocument();
  const cardReads = async () => (await site.askedFor(rowsListEndpoints.rows)).length;
  // Counted before navigating, so that a higher number proves that the cards were asked for
  // although the list lacks the board.
  const readsBefore = await cardReads();
  void router.navigate(AT_PICKS);
  await expect.poll(cardReads).toBeGreaterThan(readsBefore);
  await expect.element(page.getByTestId('board-empty')).not.toBeInTheDocument();
  await stop();
  await reconnect();
  await expect.element(heading()).toHaveTextContent('選書');
  await expect.element(card('燈塔管理員')).toBeVisible();
  // The last request for cards must be limited to the picked view; otherwise the visible card
  // could come from a read of all boards.
  const { query } = (await site.askedFor(rowsListEndpoints.rows)).at(-1)!;
  expect(query).toMatchObject({ board_views: [SEEDED_VIEWS.picks] });
});
