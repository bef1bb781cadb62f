import { NO_GROUPING } from '@velmora/core/custom-table/row-grouping/row-grouping';
import { WEB_BUILD_CHECK_PATH } from '@velmora/core/web/platform/site-probe';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { startPracticeSite } from '../practice-site/src/practice-site';
import { runProgram } from './program/running-program';

const GAP_MS = 3000;
const SITE_IS_GONE =
  /Failed to initialize AI app|ERR_FAILED|ERR_INTERNET_DISCONNECTED|ERR_EMPTY_RESPONSE|CORS policy|status of (401|503)|WebSocket/;

const openApp = (page: Page, name: string) => page.getByRole('link', { name, exact: true }).click();

test('in a short gap of the connection, rows are edited and dragged as always, and saved afterwards', async () => {
  const site = await startPracticeSite({ seeds: [] });
  const { customData } = site.services;
  const titles = ['甲', '乙', '丙', '丁'];
  const { fieldIds, rowIds, viewIds } = customData.makeTable({
    name: '訂單',
    fields: {
      備註: { type: 'string' },
      狀態: { type: 'select', choices: { 未付: 'orange', 已付: 'green' } },
    },
    rows: titles.map((title) => ({ title, values: { 備註: `${title}的備註`, 狀態: '未付' } })),
    views: ['dataset', 'board'],
  });
  const program = await runProgram({ siteAddress: site.address, expects: SITE_IS_GONE });
  onTestFinished(async () => {
    await program.remove();
    await site.close();
  });
  await program.signIn('lin');
  const page = program.firstPage;
  await page.evaluate(
    ([key, setting]) => localStorage.setItem(key!, setting!),
    [
      `board:sortSetting:${viewIds.board}`,
      JSON.stringify({ lines: null, grouping: { ...NO_GROUPING, field: String(fieldIds.狀態) } }),
    ],
  );

  /**
   * Cuts off the site, or the device itself, until `work` has ended, but for at least `GAP_MS`. Returns how often the
   * page went offline.
   */
  async function inAGap(work: () => Promise<void>, gone: 'site' | 'device' = 'site'): Promise<number> {
    await page.evaluate(() => {
      const seen = { banners: 0 };
      Object.assign(window, { seen });
      new MutationObserver(() => {
        if (document.querySelector('[data-test=offline-view-banner]')) seen.banners += 1;
      }).observe(document.body, { childList: true, subtree: true });
    });
    const isDevice = gone === 'device';
    if (isDevice) await page.context().setOffline(true);
    const bringSiteBack = isDevice ? () => {} : site.disturb({ cut: true });
    // The program checks the site after a read has failed.
    const noticed =
      isDevice || page.waitForRequest((request) => request.url().endsWith(WEB_BUILD_CHECK_PATH));
    const longEnough = new Promise((resolve) => setTimeout(resolve, GAP_MS));
    await work();
    await Promise.all([noticed, longEnough]);
    bringSiteBack();
    if (isDevice) await page.context().setOffline(false);
    return page.evaluate(() => (window as unknown as { seen: { banners: number } }).seen.banners);
  }
  const saved = (field: '備註' | '狀態') =>
    rowIds.map((id) => site.tables.customRows.get(id)?.values[fieldIds[field]!]);

  await openApp(page, '資料集');
  await page.getByText('訂單', { exact: true }).first().click();
  await page.getByText('甲的備註').waitFor();
  const gridGap = await inAGap(async () => {
    // This read finds out that the site is gone.
    await page.getByRole('searchbox').first().click();
    await page.keyboard.type('備註');
    for (const title of titles) {
      await page.getByText(`${title}的備註`).click();
      await page.keyboard.type('，已看');
      await page.keyboard.press('Enter');
    }
  });
  expect(gridGap).toBe(0);
  await expect.poll(() => saved('備註')).toEqual(titles.map((title) => [`${title}的備註，已看`]));

  const deviceGap = await inAGap(async () => {
    for (const title of titles) {
      await page.getByText(`${title}的備註`).click();
      await page.keyboard.type('兩次');
      await page.keyboard.press('Enter');
    }
  }, 'device');
  expect(deviceGap).toBe(0);
  await expect.poll(() => saved('備註')).toEqual(titles.map((title) => [`${title}的備註，已看兩次`]));

  await openApp(page, '看板');
  await page.getByText('訂單', { exact: true }).first().click();
  const columns = page.getByTestId('group-column');
  const column = (name: string) =>
    columns.filter({ has: page.getByTestId('group-column-title').getByText(name) });
  await column('未付').getByText('甲', { exact: true }).waitFor();
  const boardGap = await inAGap(async () => {
    // The page reads the change of a colleague, and finds out that the site is gone.
    customData.edit(rowIds[0]!, { values: { 備註: '改過' } });
    for (const title of titles) {
      await column('未付').getByText(title, { exact: true }).dragTo(column('已付'));
      await column('已付').getByText(title, { exact: true }).waitFor();
    }
  });
  expect(boardGap).toBe(0);
  await expect.poll(() => new Set(saved('狀態').map(String)).size).toBe(1);
  await expect.poll(() => column('已付').getByTestId('group-card').count()).toBe(4);
});
