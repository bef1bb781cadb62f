/*
 * Opens the settings app at the usage address and checks the tab against a practice site. The
 * first test goes through the four tabs, with one failed read and one step back in the history,
 * and the second lets a day pass while the tab stays open. In both, `disturb` sets the site's
 * answer before the step that causes the request.
 */
import { usageEndpoints } from '@velmora/core/settings/usage/usage-requests';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { passTime } from '@velmora/test-kit/pass-time';
import { expect, test } from 'vitest';
import SettingsApp from '../../settings-app';

test('用量 shows what the person has used on four tabs, each with its own address', async () => {
  const { screen, site } = await openApp({ app: SettingsApp, at: '/settings/usage', seed: ['aiAgent'] });
  const panel = screen.getByRole('tabpanel');
  const pick = (name: string) => screen.getByRole('tab', { name }).click();
  await expect.element(panel).toHaveTextContent(/目前方案：專業版.*本週.*\/ 100 點.*本月.*\/ 300 點/);
  await expect
    .element(panel.getByRole('link', { name: '管理方案' }))
    .toHaveAttribute('href', `${site.address}/subscription`);
  await expectAccessible();

  // Counted in the site's own table, so the expectation holds for whatever number of AI charges
  // the seed contains.
  const rounds = (await site.tables.pointCharges.where({ usage: 'ai' })).length;
  await pick('AI 用量');
  await expect.element(panel).toHaveTextContent(`使用次數${rounds}提問字數合計`);
  await expect.element(panel).toHaveTextContent('每一回合都算進去了');
  await pick('API 用量');
  await expect.element(panel).toHaveTextContent(/查詢次數\d+消耗點數合計[\d.]+每一筆都算進去了/);
  await expect.element(panel).toHaveTextContent('網路搜尋');

  // Only one price request fails. Picking the tab again later must therefore send a new request,
  // since a failure that was kept would hide the prices.
  await site.disturb({ path: usageEndpoints.prices.path, times: 1, answer: { status: 500 } });
  await pick('價格表');
  await expect.element(panel).toHaveTextContent('價格表載入失敗，請重新整理再試一次。');
  expect(location.pathname).toBe('/settings/usage/prices');
  // Each pick is a history entry of its own, so one step back leads to the API tab.
  history.back();
  await expect.element(panel).toHaveTextContent('查詢次數');
  await pick('價格表');
  await expect.element(panel).toHaveTextContent('提問超過 200,000 tokens 時：每次回覆 0.4 點・每千字 2 點');
  await expectAccessible();
});

test('用量 that stays open over midnight shows the points of the new day', async () => {
  const { screen, site } = await openApp({ app: SettingsApp, at: '/settings/usage', seed: ['aiAgent'] });
  const panel = screen.getByRole('tabpanel');
  await expect.element(panel).toHaveTextContent(/本月.*\/ 300 點/);

  const spent = { used: 0, limit: 100_000, used_up: false, starts_again_words: '2月1日週一' };
  const level = { label: '專業版', top: true };
  await site.disturb({ ...usageEndpoints.allowance, answer: { body: { level, week: spent, month: spent } } });
  // 24 × 3,600,000 ms is a full day, so midnight is passed whatever the time at which the test
  // starts. The new words can reach the panel only through another read.
  await passTime(24 * 3_600_000);
  await expect.element(panel).toHaveTextContent('2月1日週一 重新計算');
});
