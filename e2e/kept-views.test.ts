import { rowsListEndpoints } from '@velmora/core/custom-data/rows-list/rows-list-endpoints';
import type { Page } from 'playwright-core';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startPracticeSite, type PracticeSite } from '../practice-site/src/practice-site';
import { readEveryStore } from './program/kept-on-the-device';
import { runProgram, type RunningProgram } from './program/running-program';

/** The `data-test` of a row in each app. */
const ROWS = { 資料集: 'row-line', 看板: 'board-card', 行事曆: 'board-bar' };
type AppName = keyof typeof ROWS;
const APPS = Object.keys(ROWS) as AppName[];
const VIEW = '訂單';
const ROW = '茶葉兩箱';
const SITE_IS_GONE =
  /Failed to initialize AI app|ERR_FAILED|ERR_EMPTY_RESPONSE|CORS policy|status of (401|503)|WebSocket/;

let site: PracticeSite;
let program: RunningProgram;

beforeEach(async () => {
  site = await startPracticeSite();
  const { customData } = site.services;
  const { tableId, fieldIds } = customData.makeTable({
    name: VIEW,
    fields: { 時間: { type: 'datetime' } },
    rows: [{ title: ROW, values: { 時間: new Date().toISOString() }, body: ['送到後門'] }],
    views: ['dataset', 'board'],
  });
  customData.makeView({
    kind: 'calendar',
    tableId,
    name: VIEW,
    settings: { calendar_field_id: fieldIds.時間!, calendar_title_picks: ['title'] },
  });
  customData.makeTable({ name: '沒開過', rows: 1, views: ['dataset'] });
  program = await runProgram({ siteAddress: site.address, expects: SITE_IS_GONE, withMotion: true });
  await program.signIn('lin');
});
afterEach(async () => {
  await program.remove();
  await site.close();
});

const openApp = (page: Page, name: AppName) => page.getByRole('link', { name, exact: true }).click();
const rowIn = (page: Page, name: AppName) => page.getByTestId(ROWS[name]).filter({ hasText: ROW }).first();
const offlineLine = (page: Page) => page.getByTestId('offline-view-banner');
/** Returns one entry for each view that was read for offline use: the name of its query parameter. */
const copiesRead = () =>
  site
    .askedFor(rowsListEndpoints.rows)
    // In these tests, only reads for an offline copy have one of these parameters.
    .filter(({ query }) => query.with_content || query.order_by)
    .flatMap(({ query }) => Object.keys(query).filter((name) => /_views?$/.test(name)));

/** Presses 重新連線, unless the program has noticed by itself that the site is back. */
async function reconnect(page: Page): Promise<void> {
  const isBack = offlineLine(page).waitFor({ state: 'detached' });
  await Promise.race([page.getByTestId('reconnect-button').click(), isBack]);
  await isBack;
}

async function openDataset(page: Page): Promise<void> {
  await openApp(page, '資料集');
  await page.getByText(VIEW, { exact: true }).first().click();
}

test('the views that were opened can be read while the site is gone, and changed once it is back', async () => {
  let page = program.firstPage;
  await openDataset(page);
  await rowIn(page, '資料集').waitFor();
  for (const app of ['看板', '行事曆'] as const) {
    await openApp(page, app);
    await rowIn(page, app).waitFor();
  }
  await expect.poll(() => new Set(copiesRead()).size).toBe(3);
  // Copies are read and written one after the other, so a further read shows that those before it were written.
  await openApp(page, '資料集');
  await expect.poll(() => new Set(copiesRead().slice(0, -1)).size).toBe(3);

  let bringBack = () => {};
  program = await program.startAgain({}, () => {
    bringBack = site.disturb({ cut: true });
  });
  page = program.firstPage;
  for (const app of ['看板', '行事曆', '資料集'] as const) {
    await openApp(page, app);
    await rowIn(page, app).waitFor();
    await offlineLine(page).locator('time').waitFor();
    expect(await page.getByRole('button', { name: /^新增/ }).count()).toBe(0);
  }
  expect(await page.getByText('沒開過').count()).toBe(0);
  await rowIn(page, '資料集').getByRole('button', { name: '開啟' }).click();
  const box = page.getByRole('dialog');
  await box.getByText('送到後門').waitFor();
  expect(await box.locator('[contenteditable=true]').count()).toBe(0);
  await box.getByRole('button', { name: '關閉' }).click();

  bringBack();
  await reconnect(page);
  await page.getByText('沒開過').first().waitFor();
  await page.getByTestId('add-row').waitFor();
  for (const app of ['看板', '行事曆'] as const) {
    await openApp(page, app);
    await rowIn(page, app).waitFor();
    await page.getByRole('button', { name: '新增資料' }).first().waitFor();
  }
});

test('a filter, and a copy that is read during the sign-out, are not there for the next person', async () => {
  const page = program.firstPage;
  const ofTheScreen = site.hold(rowsListEndpoints.rows);
  await openDataset(page);
  await ofTheScreen.arrived();
  const ofTheCopy = site.hold(rowsListEndpoints.rows);
  ofTheScreen.release();
  // The response for the offline copy is still held back, which must not delay the screen.
  await ofTheCopy.arrived();
  await rowIn(page, '資料集').waitFor();
  await page.getByRole('button', { name: '篩選', exact: true }).click();
  await page.getByRole('dialog', { name: '篩選' }).getByLabel('標題', { exact: true }).fill(ROW);
  await expect.poll(() => page.evaluate(() => localStorage.getItem('dataset:rowFilter'))).toContain(ROW);

  await page.getByTestId('title-bar-menu-file').click();
  await expect.poll(() => program.controls.menus.shown()).toContain('登出');
  program.controls.menus.choose('登出');
  await page.getByTestId('login-button').waitFor();
  ofTheCopy.release();
  await program.signIn('chen');
  await page.getByRole('link', { name: '資料集', exact: true }).waitFor();

  const bringBack = site.disturb({ cut: true });
  for (const app of APPS) {
    await openApp(page, app);
    await page.getByText(`這台裝置沒有保存任何${app}`).first().waitFor();
    expect(await page.getByText(ROW).count()).toBe(0);
  }
  expect(Object.values(await readEveryStore(page)).join()).not.toContain(ROW);

  // The site is restarting, and a gateway responds in its place. That does not mean that there is no 行事曆.
  const endFailing = site.disturb({
    method: 'GET',
    picks: (_, path) => path !== '/up',
    answer: { status: 503 },
  });
  bringBack();
  await page.getByTestId('reconnect-button').click();
  expect(await page.getByText('這台裝置沒有保存任何行事曆').count()).toBe(1);
  endFailing();
  await reconnect(page);
  await page.getByText('所有行事曆').waitFor();
});
