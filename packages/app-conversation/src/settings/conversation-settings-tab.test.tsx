/*
 * Opens the conversation settings tab in a test app and checks both forms of its push section. The
 * first test, in which no web push is supplied, follows the display settings from a pressed choice
 * to the page's class and localStorage, and expects the link to the site. The second supplies a
 * web push object through the startup context, which makes the tab show the browser's own state
 * instead.
 */
import { chatDisplaySettingsStore } from '@velmora/core/web/chat-display-settings-store';
import type { WebPush } from '@velmora/core/web/push/web-push';
import {
  ConversationChatStartupContext,
  useConversationChatStartup,
} from '@velmora/hooks/conversation/chat/conversation-chat-startup';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { expect, onTestFinished, test, vi } from 'vitest';
import { ConversationSettingsTab } from './conversation-settings-tab';

const at = '/settings/conversation';

test('the settings apply at once and are saved, and the desktop program links to the site for push notifications', async () => {
  const { screen, site } = await openApp({
    app: (
      <main>
        <ConversationSettingsTab />
      </main>
    ),
    at,
  });
  // The store and the root element outlive the rendered tab, so both are put back. This is
  // registered before the first click, so it also runs when a later check fails.
  onTestFinished(() => {
    chatDisplaySettingsStore.setState({ fontSize: 'medium', sendMethod: 'enter' });
    document.documentElement.classList.remove('chat-font-large');
  });
  await expect.element(screen.getByRole('radio', { name: '中' })).toBeChecked();
  await screen.getByRole('radio', { name: '大' }).click();
  await screen.getByRole('radio', { name: 'Alt+Enter' }).click();

  expect(document.documentElement).toHaveClass('chat-font-large');
  expect(['chat-font-size', 'chat-send-method'].map((key) => localStorage.getItem(key))).toEqual([
    'large',
    'alt-enter',
  ]);
  await expect
    .element(screen.getByRole('link', { name: '在網頁版設定' }))
    .toHaveAttribute('href', site.address + at);
  expect(screen.getByText('通知權限').query()).toBeNull();
  await expectAccessible();

  // With each write refused as if the storage were full, choosing 中 must still remove the large
  // font from the page.
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  // Vitest runs these callbacks in reverse order, so storage works again before the store is reset
  // above.
  onTestFinished(() => full.mockRestore());
  await screen.getByRole('radio', { name: '中' }).click();
  expect(document.documentElement).not.toHaveClass('chat-font-large');
});

/**
 * The tab tests webPush for presence alone, so an empty object is enough to choose the web push
 * block.
 */
function TabWithWebPush() {
  const startup = useConversationChatStartup();
  const notifications = { ...startup.notifications, webPush: {} as WebPush };
  return (
    <ConversationChatStartupContext value={{ ...startup, notifications }}>
      <ConversationSettingsTab />
    </ConversationChatStartupContext>
  );
}

test("a client with web push shows the browser's own state", async () => {
  const { screen } = await openApp({ app: TabWithWebPush, at });
  await screen.getByRole('button', { name: '調試資訊' }).click();
  await expect.element(screen.getByText('SW Registration: not registered')).toBeVisible();
  await expect.element(screen.getByText('Push Subscription: no SW')).toBeVisible();
  await expect.element(screen.getByText('未訂閱')).toBeVisible();
  expect(screen.getByText('在網頁版設定').query()).toBeNull();
});
