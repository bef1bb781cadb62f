/*
 * Tests the chat channels tab through the whole app against a test site. The first test follows
 * two secrets from the form to the site and checks that no trace of them stays in the page, the
 * store or the cache. The second breaks a read, then closes and reopens a channel while its save
 * is held, and ends in the permission window.
 */
import { type QueryClient, useQueryClient } from '@tanstack/react-query';
import { channelEndpoints } from '@velmora/core/settings/chat-channels/channel-requests';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { watchSecretTraces } from '@velmora/test-kit/secret-traces';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import SettingsApp from '../../settings-app';

/**
 * These helpers search the whole page each time they are used, so they also find dialogs that open
 * later.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const box = (name: string) => page.getByRole('textbox', { name, exact: true });
const radio = (name: string) => page.getByRole('radio', { name });
const row = (name: string) => page.getByRole('row').filter({ hasText: name });
const expectClosed = () => expect.element(page.getByRole('dialog')).not.toBeInTheDocument();

async function openTab() {
  // Assigned when `App` renders, because the client is only available to a hook inside the app.
  // The `!` tells TypeScript that this happens before the first use.
  let cache!: QueryClient;
  function App() {
    cache = useQueryClient();
    return <SettingsApp />;
  }
  const opened = await openApp({ app: App, at: '/settings/chat-channels', seed: ['chatChannels'] });
  return { ...opened, cache: () => cache };
}

test('a secret is sent once, for the platform that the person sees, and is stored nowhere afterwards', async () => {
  const { site, store, cache, connect } = await openTab();
  await connect();
  const tracesOf = watchSecretTraces(store, cache);

  await button('＋ 連結頻道').click();
  await box('顯示名稱').fill('門市');
  await box('Channel access token').click();
  await userEvent.keyboard('line-hush');
  // Shows that the search does find a secret while it is typed. Otherwise the empty results below
  // would prove nothing.
  expect(await tracesOf('line-hush')).toContain('page');
  await radio('Facebook 粉絲專頁').click();
  // The token typed for LINE must not move into the similar field of the other platform.
  await expect.element(box('Page access token')).toHaveValue('');
  await expectAccessible();
  await box('粉專 ID').fill('77');
  await box('App secret').fill('app-hush');

  // The site creates the channel, but its response is lost.
  await site.disturb({ method: 'POST', path: channelEndpoints.create.path, loseResponse: true, times: 1 });
  // The focus is still in the last filled box, so Enter sends the form from there.
  await userEvent.keyboard('{Enter}');
  await expectClosed();

  await expect.element(row('門市')).toHaveTextContent('Facebook 粉絲專頁');
  const made = await site.tables.chatChannels.where({ name: '門市' });
  // Only the secret of the chosen platform has arrived. `line-hush` was typed but never sent, and
  // the empty page token is not stored as a secret.
  expect(made.map(({ secrets }) => secrets)).toEqual([{ app_secret: 'app-hush' }]);
  // `hush` is part of both secrets, so one search covers the two.
  await expect.poll(() => tracesOf('hush')).toEqual([]);

  await row('門市').getByRole('button', { name: /編輯/ }).click();
  // The form learns that a secret is set, but not its text. The page token was left empty, so its
  // box has no such hint.
  await expect.element(box('App secret')).toHaveAttribute('placeholder', '已設定，留空表示不變');
  await expect.element(box('Page access token')).toHaveAttribute('placeholder', '');
  expect(await tracesOf('hush')).toEqual([]);
});

test('a channel that is opened again during its save shows the saved values', async () => {
  const { site } = await openTab();
  const edit = row('yijun.studio').getByRole('button', { name: /編輯/ });
  // Only the next read fails, so the second click on the same button opens the form.
  await site.disturb({ method: 'GET', path: channelEndpoints.read.path, times: 1, answer: { status: 500 } });
  await edit.click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('讀不到這個頻道');
  await edit.click();

  const held = await site.hold(channelEndpoints.update);
  await box('顯示名稱').fill('怡君工作室');
  await button('儲存').click();
  await held.arrived();
  // Cancelling closes the window but does not stop the save, which is still held.
  await button('取消').click();
  await edit.click();
  // Released only after the channel was opened again, so an old value that was read too early
  // would show in the box below.
  await held.release();
  await expect.element(box('顯示名稱')).toHaveValue('怡君工作室');
  await button('取消').click();

  // The list has the new name too, as the row is now found by it.
  await row('怡君工作室').getByRole('button', { name: /權限/ }).click();
  await expect.element(page.getByRole('dialog')).toHaveTextContent('權限：怡君工作室');
  await expect.element(page.getByText('還沒有工作流可以讀取或回覆這個頻道的客戶對話。')).toBeVisible();
  await expect.element(page.getByRole('combobox', { name: '權限擁有類型' })).toHaveTextContent('工作流');
});
