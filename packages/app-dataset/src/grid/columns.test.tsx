/*
 * Drives the whole app in a browser through `openGrid`, which gives back helpers for the page,
 * such as `head`, and the site behind it. The tests act with pointer and keyboard, then compare
 * what is drawn or what the site has stored. They cover the columns' widths, order and freezing,
 * the rendering of only what is near, and grouped rows. Saves, live changes and rendering lag
 * behind an action, so most such results are polled.
 */
import { rowsListEndpoints } from '@velmora/core/custom-data/rows-list/rows-list-endpoints';
import { saveDatasetColumnsEndpoint } from '@velmora/core/table-view/view-endpoints';
import { SORT_MENU_WORDS } from '@velmora/core/custom-table/row-order/sort-menu-words';
import { GRID_VIEW, openGrid } from '@velmora/test-kit/custom-data/open-grid';
import { pickUp } from '@velmora/test-kit/mouse';
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import DatasetApp from '../dataset-app';

/**
 * Two rows are 未付 and one is 已付, which gives the group counts expected below. `as const` makes the
 * rows readonly, so tests pass a copy of the array.
 */
const setting = {
  fields: {
    備註: { type: 'string' },
    狀態: { type: 'select', choices: { 未付: 'orange', 已付: 'green' } },
  },
  rows: [
    { title: '甲', values: { 備註: '第一列', 狀態: '未付' } },
    { title: '乙', values: { 備註: '第二列', 狀態: '已付' } },
    { title: '丙', values: { 狀態: '未付' } },
  ],
} as const;

/**
 * Searches inside one heading, because the same `data-test` names occur in every heading.
 */
const part = (head: HTMLElement, name: string) => head.querySelector<HTMLElement>(`[data-test=${name}]`)!;

test('a column can be resized by its edge, moved by its title, and frozen in its menu', async () => {
  const { head, scrollBox, site, viewId, columnIdOf } = await openGrid(DatasetApp, {
    ...setting,
    rows: [...setting.rows],
  });
  await expect.element(page.getByText('第一列')).toBeVisible();
  const width = () => Math.round(head('title').getBoundingClientRect().width);
  const drag = await pickUp(part(head('title'), 'column-edge'));
  await drag.moveTo(part(head('備註'), 'column-drag'));
  // Checked before the release, because the drag's own store already widens the column from its
  // 240 pixels.
  expect(width()).toBeGreaterThan(280);
  await drag.release();
  // The second press has a `detail` of 2, so `grab` resets the width instead of starting a drag.
  await userEvent.dblClick(part(head('title'), 'column-edge'));
  await expect.poll(width).toBe(240);

  const saved = async () => (await site.tables.tableViews.get(viewId))!.settings;
  const title = await pickUp(part(head('備註'), 'column-drag'));
  await title.moveTo(head('title'));
  await title.moveTo(part(head('title'), 'column-sort').previousElementSibling!);
  await title.release();
  await expect.poll(async () => (await saved()).column_order?.[0]).toBe(`field:${columnIdOf('備註')}`);

  await userEvent.hover(head('備註'));
  await page.elementLocator(part(head('備註'), 'column-menu-icon')).click();
  await page.getByTestId('column-menu-freeze').click();
  await expect.poll(async () => (await saved()).freeze_point).toBe(`field:${columnIdOf('備註')}`);

  // The grid is narrow enough to scroll, and wide enough for the frozen columns.
  scrollBox().style.maxWidth = '600px';
  scrollBox().scrollLeft = 60;
  const left = (element: HTMLElement) => element.getBoundingClientRect().left;
  // The frozen column stays behind the two narrow ones: 36 + 36 = 72, whatever the scroll
  // position.
  await expect.poll(() => left(head('備註')) - left(scrollBox())).toBe(72);
  // The title is not frozen. It starts at 72 + 200 = 272 and has moved with the scroll of 60, to
  // 212.
  expect(left(head('title')) - left(scrollBox())).toBe(212);

  // A focused cell is scrolled out from under the frozen columns.
  const cells = [...(await page.getByTestId('row-line').first().findElement()).querySelectorAll('td')];
  const at = (column: string) => cells.find((cell) => cell.dataset.column === column)!;
  at(columnIdOf('狀態')).querySelector<HTMLElement>('[role=combobox], button')!.focus();
  // Focusing 狀態 may have scrolled the box. Back at 60, the title cell starts at 212, under the
  // frozen column that ends at 272, so the focus has to uncover 60 pixels.
  scrollBox().scrollLeft = 60;
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  expect(at('title').contains(document.activeElement)).toBe(true);
  expect(left(at('title'))).toBeGreaterThanOrEqual(at(columnIdOf('備註')).getBoundingClientRect().right);
});

test('a change of the columns that the site refuses after the person went to another app is told there', async () => {
  const apps = { document: () => <h1>文檔</h1> };
  const { head, site, router } = await openGrid(DatasetApp, { rows: 1 }, { apps });
  await expect.element(page.getByTestId('row-line')).toBeVisible();
  const { method, path } = saveDatasetColumnsEndpoint;
  await site.disturb({ method, path, answer: { status: 403 }, times: 1 });
  // The refusal is set for one request and then held back, so that it can be delivered after the
  // person has left.
  const held = await site.hold(saveDatasetColumnsEndpoint);
  await userEvent.hover(head('備註'));
  await page.elementLocator(part(head('備註'), 'column-menu-icon')).click();
  await page.getByTestId('column-menu-freeze').click();
  // The save must have reached the site before the navigation, or the test would not cover a
  // request under way.
  await held.arrived();
  void router.navigate('/document');
  await expect.element(page.getByRole('heading', { name: '文檔' })).toBeVisible();
  await held.release();
  await expect.element(page.getByText('「全部訂單」：儲存失敗，請再試一次。')).toBeVisible();
});

test('a column that a colleague puts between others during a drag shows after the drop, so that none slides under the pointer', async () => {
  const { head, site, tableId, viewId, columnIdOf, connect } = await openGrid(DatasetApp, {
    fields: { 備註: { type: 'string' }, 金額: { type: 'number' }, 網址: { type: 'url' } },
    rows: 1,
  });
  await connect();
  await expect.element(page.getByTestId('row-line')).toBeVisible();
  const names = () => [...document.querySelectorAll('th [draggable]')].map(({ textContent }) => textContent);
  const dragged = await pickUp(part(head('備註'), 'column-drag'));
  await dragged.moveTo(part(head('網址'), 'column-sort'));

  const { customData } = site.services;
  await customData.addFields(tableId, { 電話: { type: 'phone' } });
  const added = String(await customData.fieldId(tableId, '電話'));
  const order = [
    'title',
    ...[columnIdOf('備註'), added, columnIdOf('金額'), columnIdOf('網址')].map((id) => `field:${id}`),
  ];
  await site.tables.tableViews.patch(viewId, { settings: { column_order: order } });
  await customData.addRow(tableId, { title: '同事的' });
  // This row is added after the new column order, so its appearance shows that live changes reach
  // the grid while the drag still lasts.
  await expect.element(page.getByText('同事的')).toBeVisible();
  await dragged.release();
  // The colleague's order was 標題, 備註, 電話, 金額, 網址. The drop then takes 備註 out and puts it before
  // 網址.
  await expect.poll(names).toEqual(['標題', '電話', '金額', '備註', '網址']);
});

test('a title is not cut for buttons that are hidden', async () => {
  const { head } = await openGrid(DatasetApp, { fields: { 已付訂金: { type: 'checkbox' } }, rows: 1 });
  await expect.element(page.getByText('已付訂金').first()).toBeVisible();
  const title = part(head('已付訂金'), 'column-drag').querySelector('.truncate')!;
  // The pointer rests on another heading, so the buttons of this one are hidden. Equal widths mean
  // that the text is not clipped.
  await userEvent.hover(head('title'));
  expect(title.scrollWidth).toBe(title.clientWidth);
  await userEvent.hover(head('已付訂金'));
  const menu = part(head('已付訂金'), 'column-menu-icon').getBoundingClientRect();
  await expect.poll(() => title.getBoundingClientRect().right).toBeLessThanOrEqual(menu.left);
});

test('a statistic is shown whole in a tooltip, because a narrow column cuts it off', async () => {
  const view = { settings: { column_statistics: { title: 'count_all' } } };
  const { columnIdOf } = await openGrid(DatasetApp, { rows: 2, view });
  const cell = page.getByTestId('statistic-cell').filter({ hasText: '筆數 2' });
  await expect.element(cell).toHaveAttribute('data-column', columnIdOf('title'));
  await cell.hover();
  await expect.element(page.getByRole('tooltip')).toHaveTextContent('筆數 2');
});

test('in a wide table, distant titles and cells are found by their text, and Tab reaches each in order', async () => {
  await page.viewport(800, 600);
  onTestFinished(() => page.viewport(1280, 800));
  const typed = Array.from({ length: 6 }, (_, at) => `第 ${at + 1} 欄`);
  const locked = Array.from({ length: 16 }, (_, at) => `建立 ${at + 1}`);
  // 第 5 欄 starts at 312 + 3 × 200 + 16 × 160 + 200 = 3672 pixels, far beyond the 800 of the window
  // plus the 800 rendered ahead. 最後建立 stands behind the typed columns because the last column is
  // always rendered.
  const names = [...typed.slice(0, 3), ...locked, ...typed.slice(3), '最後建立'];
  const { head, scrollBox, columnIdOf, rowIds } = await openGrid(DatasetApp, {
    fields: Object.fromEntries(
      names.map((name) => [name, { type: typed.includes(name) ? 'string' : 'created_at' }]),
    ),
    rows: [
      { title: '甲' },
      { title: '乙' },
      { title: '丙', values: { '第 5 欄': '遠處的字' } },
      { title: '丁' },
    ],
  });
  await expect.element(page.getByTestId('row-line').first()).toBeVisible();

  // The DOM types of TypeScript lack `find`, hence the cast.
  const { find } = window as unknown as { find(this: void, words: string): boolean };
  const isDrawn = () => document.querySelectorAll(`[data-column="${columnIdOf('第 5 欄')}"]`).length > 0;
  for (const words of ['第 5 欄', '遠處的字']) {
    scrollBox().scrollLeft = 0;
    // The column must not be rendered yet, so that the search can only hit the text that stands in
    // for distant cells.
    await expect.poll(isDrawn).toBe(false);
    // `find` continues from the selection, so a leftover one could make it skip the match.
    getSelection()!.removeAllRanges();
    expect(find(words)).toBe(true);
    // The Find Bar scrolls to what it has found.
    scrollBox().scrollLeft += getSelection()!.getRangeAt(0).getBoundingClientRect().left - 300;
    await expect.poll(isDrawn).toBe(true);
  }
  getSelection()!.removeAllRanges();

  const focusedCell = () => document.activeElement!.closest<HTMLElement>('th, td');
  const tickOf = (rowId: string) =>
    document.querySelector<HTMLElement>(`[data-row-id="${rowId}"] [data-test=row-tick]`)!;
  const behind = document.createElement('button');
  document.querySelector('main')!.append(behind);
  onTestFinished(() => behind.remove());
  scrollBox().scrollLeft = 0;
  await expect.poll(isDrawn).toBe(false);
  // The newest row is on top. Shift+Tab from behind the grid thus leads to the first row created,
  // and from the tick of the third to the fourth. Cells of 最後建立 take no focus, so 第 6 欄 is the
  // last stop.
  for (const [from, rowId] of [
    [behind, rowIds[0]],
    [tickOf(rowIds[2]!), rowIds[3]],
  ] as const) {
    from.focus();
    await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
    expect(focusedCell()?.dataset.column).toBe(columnIdOf(typed.at(-1)!));
    expect(focusedCell()!.closest('tr')!.dataset.rowId).toBe(rowId);
  }

  // All 24 headings take the focus, but in the rows only the tick, the open button, the title and
  // the six typed fields do: 24 + 9 = 33 places.
  const wanted = [
    ...['title', ...names].map((name) => `TH ${columnIdOf(name)}`),
    ...['tick', 'open', ...['title', ...typed].map(columnIdOf)].map((id) => `TD ${id}`),
  ];
  scrollBox().scrollLeft = 0;
  await expect.poll(() => head('title')).toBeTruthy();
  const reached = new Set<string>();
  part(head('title'), 'column-sort').focus();
  // A cell may hold several stops, so up to 99 presses are allowed. The set counts a place once
  // and keeps the order of first arrival, which the comparison checks.
  for (let press = 0; press < 3 * wanted.length && reached.size < wanted.length; press++) {
    reached.add(`${focusedCell()?.tagName} ${focusedCell()?.dataset.column}`);
    await userEvent.keyboard('{Tab}');
  }
  expect([...reached]).toEqual(wanted);
});

test('columns that come into view while a very wide one is made narrower are not blank', async () => {
  const names = Array.from({ length: 24 }, (_, at) => `第 ${at + 1} 欄`);
  const fields = Object.fromEntries(names.map((name) => [name, { type: 'string' as const }]));
  const memory = { [`dataset:gridSetting:${GRID_VIEW}`]: JSON.stringify({ widths: { title: 2500 } }) };
  const { head, scrollBox } = await openGrid(DatasetApp, { fields, rows: 1 }, { memory });
  await expect.element(page.getByTestId('row-line')).toBeVisible();
  // The title ends at 72 + 2500 = 2572, so its edge is 28 pixels inside the right side of the box
  // and can be grabbed.
  scrollBox().scrollLeft = 2600 - scrollBox().clientWidth;
  const drag = await pickUp(part(head('title'), 'column-edge'));
  await drag.moveTo(page.getByRole('button', { name: '通知' }));
  const { top, right } = scrollBox().getBoundingClientRect();
  const atRightEdge = () => document.elementFromPoint(right - 30, top + 10)?.closest('th');
  // The drag is not released: the stored widths are unchanged, and only the drag's store can bring
  // the new columns in.
  await expect.poll(atRightEdge).toBeTruthy();
});

test('rows are shown in groups, which can be folded, and read again after a failure', async () => {
  const { head, site } = await openGrid(DatasetApp, { ...setting, rows: [...setting.rows] });
  await expect.element(page.getByText('第一列')).toBeVisible();
  await page.getByRole('button', { name: '排序', exact: true }).click();
  await page.getByRole('combobox', { name: SORT_MENU_WORDS.groupField }).click();
  await page.getByRole('option', { name: '狀態' }).click();
  await userEvent.keyboard('{Escape}');

  const headings = page.getByTestId('group-heading');
  // 未填 is listed although no row lacks a 狀態.
  await expect
    .poll(() => headings.elements().map((each) => each.textContent))
    .toEqual(['未付2 列', '已付1 列', '未填0 列']);
  const lines = () => page.getByTestId('row-line').elements().length;
  await expect.poll(lines).toBe(3);
  await headings.first().click();
  await expect.poll(lines).toBe(1);
  await headings.first().click();
  await expect.poll(lines).toBe(3);

  // Only one request fails. Sorting triggers it, and the button then reads the groups
  // successfully.
  await site.disturb({ path: rowsListEndpoints.groups.path, answer: { status: 500 }, times: 1 });
  await page.elementLocator(part(head('title'), 'column-sort')).click();
  await page.getByTestId('row-batch-failed').getByRole('button').click();
  await expect.element(page.getByTestId('row-batch-failed')).not.toBeInTheDocument();
  await expect.poll(lines).toBe(3);
});

test('a search whose rows are all in a hidden group does not say that nothing was found', async () => {
  await openGrid(DatasetApp, { ...setting, rows: [...setting.rows] });
  await page.getByRole('button', { name: '排序', exact: true }).click();
  await page.getByRole('combobox', { name: SORT_MENU_WORDS.groupField }).click();
  await page.getByRole('option', { name: '狀態' }).click();
  // Hides 未付, the group of 甲, the only row that the search will match.
  await page.getByRole('button', { name: SORT_MENU_WORDS.hideGroup }).first().click();
  await userEvent.keyboard('{Escape}');
  await page.getByRole('searchbox', { name: '搜尋資料列' }).fill('甲');
  await expect.element(page.getByTestId('row-count')).toHaveTextContent('共 1 列');
  await expect.element(page.getByTestId('group-heading').first()).toHaveTextContent('已付');
  // Read without waiting, which is meaningful only because the count and the headings have already
  // settled.
  expect(page.getByText('沒有符合篩選條件的資料').query()).toBeNull();
});

test('of hundreds of groups, the first are rendered, and more when the grid is scrolled to them', async () => {
  const choices = Object.fromEntries(Array.from({ length: 500 }, (_, at) => [`品項 ${at}`, 'green']));
  const { scrollBox } = await openGrid(DatasetApp, {
    fields: { 品項: { type: 'select', choices } },
    rows: 1,
  });
  await page.getByRole('button', { name: '排序', exact: true }).click();
  await page.getByRole('combobox', { name: SORT_MENU_WORDS.groupField }).click();
  await page.getByRole('option', { name: '品項' }).click();
  const headings = page.getByTestId('group-heading');
  await expect.poll(() => headings.elements().length).toBe(200);
  expect(page.getByTestId('sort-menu-group').elements().length).toBeLessThan(100);
  await userEvent.keyboard('{Escape}');
  scrollBox().scrollTop = scrollBox().scrollHeight;
  // One scroll to the end adds one batch of 200, not all the remaining groups.
  await expect.poll(() => headings.elements().length).toBe(400);
});
