/*
 * Tests the permission dialog and the messages to the service worker, with a fake permission, a
 * fake registration and a fake worker. The worker is a real `EventTarget` with a controller that
 * notes each conversation it is told, so a test can both send it questions and read the answers in
 * order. The instructions for blocked notifications are also drawn alone, with a given user agent.
 */
import { browserNotificationEnvironment } from '@velmora/core/web/notification/notification-environment';
import { createNotificationPermissionStore } from '@velmora/core/web/notification/notification-permission-store';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { watchNotifications } from '@velmora/test-kit/watch-notifications';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page } from 'vitest/browser';
import { BlockedSteps } from './blocked-steps';
import { WebPushNotices } from './web-push-notices';

const dialog = page.getByRole('dialog', { name: '開啟瀏覽器通知' });
const allow = page.getByRole('button', { name: '允許通知' });

function noticesWith(state: NotificationPermission) {
  // Must come before the permission store is created, so that the store starts with the faked
  // state.
  watchNotifications(state);
  const told: unknown[] = [];
  const controller = {
    // Keeps only the conversation, so a message sent on a change and an answer to a question look
    // the same in `told`.
    postMessage: ({ conversationId }: { conversationId: unknown }) => told.push(conversationId),
  };
  const props = {
    webPush: { initializePush: vi.fn<() => void>(), permissionNow: () => Notification.permission },
    permission: createNotificationPermissionStore(browserNotificationEnvironment()),
    serviceWorker: Object.assign(new EventTarget(), { controller }),
    ready: true,
    openConversationId: 'c1',
  };
  return { told, props };
}

test('asks for the permission once the chat has opened, and registers when it is given', async () => {
  const { props } = noticesWith('default');
  // Until the chat is ready, the part that registers is not mounted, so neither the dialog nor a
  // registration may appear.
  const drawn = await render(<WebPushNotices {...props} ready={false} />);
  expect(dialog.query()).toBeNull();
  expect(props.webPush.initializePush).not.toHaveBeenCalled();

  await drawn.rerender(<WebPushNotices {...props} />);
  // Mounting the offer has already called `initializePush`, whatever the permission. Clearing the
  // count leaves only the call that follows the click.
  props.webPush.initializePush.mockClear();
  await allow.click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(props.webPush.initializePush).toHaveBeenCalledOnce();
});

test('if notifications are blocked, instructions replace the button', async () => {
  // No user agent is given, so the instructions depend on the browser that runs the test and are
  // those for the address bar.
  await render(<WebPushNotices {...noticesWith('denied').props} />);
  await expect.element(dialog).toHaveTextContent('點擊網址列左邊的 🔒 圖示');
  expect(allow.query()).toBeNull();
  await expectAccessible();
  await page.getByRole('button', { name: '稍後再說' }).click();
  await expect.element(dialog).not.toBeInTheDocument();
});

test.each([
  ['android; iPad', '步驟二：允許此網站的通知'],
  ['iPhone', 'iOS Safari 不支援網頁推播通知。'],
])('the instructions for %s', async (userAgent, words) => {
  await render(<BlockedSteps userAgent={userAgent} />);
  await expect.element(page.getByText(words)).toBeVisible();
});

test('the service worker always knows the open conversation', async () => {
  const { told, props } = noticesWith('granted');
  const ask = (type: string) =>
    props.serviceWorker.dispatchEvent(new MessageEvent('message', { data: { type } }));
  const drawn = await render(<WebPushNotices {...props} />);
  // Drops what was told on mounting, which was "c1".
  told.length = 0;
  await drawn.rerender(<WebPushNotices {...props} openConversationId="c2" />);
  ask('QUERY_ACTIVE_CONVERSATION');
  ask('OTHER');
  await drawn.unmount();
  ask('QUERY_ACTIVE_CONVERSATION');
  // The first "c2" is told on the change and the second answers the question. "OTHER" gets no
  // answer. Unmounting tells null, and the last question adds nothing, because by then nobody
  // listens.
  expect(told).toEqual(['c2', 'c2', null]);
});
