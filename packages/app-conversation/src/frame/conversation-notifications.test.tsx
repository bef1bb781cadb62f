/*
 * Browser tests of when a new message causes a notification, when it counts as read, and where a
 * press on the notification leads. Notifications are collected in a list instead of being looked
 * for on the screen, and colleagues or customers write through the test site. The cases differ in
 * what the user can see: the open conversation, another one, a hidden window or another app.
 */
import { conversationEndpoints } from '@velmora/core/conversation/requests/conversation-endpoints';
import { openApp } from '@velmora/test-kit/apps/open-app';
import {
  chatScreen,
  colleagueWrites,
  SEEDED_CHATS as CHATS,
  setPageHidden,
} from '@velmora/test-kit/conversation/conversation-screen';
import { watchNotifications } from '@velmora/test-kit/watch-notifications';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import ConversationApp from '../conversation-app';

const { row, title, messages } = chatScreen;

/**
 * Opens the chat with 陳柏翰 and waits until it is synced, shown and marked as read, so that whatever
 * a test sees later was caused by its own messages.
 */
async function openWithChen(otherNames: string[] = []) {
  // The watch begins before the app opens, so that no early notification is missed.
  const shown = watchNotifications();
  const app = await openApp({
    app: ConversationApp,
    at: `/conversation/internal/${CHATS.withChen}`,
    seed: ['conversation'],
    prepare: ({ settings }) => settings.otherNames(otherNames),
    apps: { board: () => <p>看板頁</p> },
  });
  await app.connect();
  await expect.element(messages).toHaveTextContent('中午要不要');
  await expect.element(row('陳柏翰')).not.toHaveTextContent('則未讀');
  // A message that arrives before this request would be marked as read by it.
  await expect.poll(() => app.site.askedFor(conversationEndpoints.markRead)).not.toHaveLength(0);
  return { ...app, shown, alerted: () => shown.map((alert) => `${alert.title}：${alert.body}`) };
}

test('visible messages are marked as read; others cause a notification, and a press opens them', async () => {
  const { site, shown, alerted } = await openWithChen();
  // The first message is on the screen. Its id makes the next one a reply, which is visible only
  // in a thread that is not open.
  const { id: parentId } = await colleagueWrites(site, CHATS.withChen, '看得到');
  await colleagueWrites(site, CHATS.withChen, '在串裡', { parentId });
  await colleagueWrites(site, CHATS.withWu, '別處', { senderId: 'wu' });
  // Three messages give two notifications, because the visible one causes none. They are sorted,
  // as the order in which the two arrive does not matter here.
  await expect.poll(() => alerted().sort()).toEqual(['吳思穎：別處', '陳柏翰 回覆了訊息：在串裡']);
  await expect.element(row('吳思穎')).toHaveTextContent('1 則未讀');
  await expect.element(row('陳柏翰')).not.toHaveTextContent('則未讀');

  shown.find((alert) => alert.title === '吳思穎')!.press();
  await expect.element(title).toHaveTextContent('吳思穎');
  expect(location.pathname).toContain(CHATS.withWu);
});

test('if the site only syncs the messages of open chats, new messages of the others are shown and reported all the same', async () => {
  const { site, shown, alerted } = await openWithChen(['my_chat_messages']);
  await colleagueWrites(site, CHATS.withWu, '別處', { senderId: 'wu' });
  await site.services.chat.customerWrites(CHATS.facebook, { content: '還有名額嗎' });
  await colleagueWrites(site, CHATS.withChen, '看得到');
  // The message to the open chat was written last and is missing from the list, so a visible
  // message stays silent in this mode too.
  await expect.poll(() => alerted().sort()).toEqual(['Kevin Tsai：還有名額嗎', '吳思穎：別處']);
  await expect.element(row('吳思穎')).toHaveTextContent(/別處.*1 則未讀/);
  await expect.element(messages).toHaveTextContent('看得到');

  shown.find((alert) => alert.title === '吳思穎')!.press();
  await expect.element(messages).toHaveTextContent('別處');
  await expect.element(row('吳思穎')).not.toHaveTextContent('則未讀');
  // Opening the conversation loads its messages, and these must not be reported a second time.
  expect(shown).toHaveLength(2);
});

test('a message that was on the screen before the list had synced is marked as read', async () => {
  // The app is opened without connecting, so the messages shown at first do not come from the
  // sync.
  const { site, connect } = await openApp({
    app: ConversationApp,
    at: `/conversation/internal/${CHATS.withWu}`,
    seed: ['conversation'],
  });
  await expect.element(title).toHaveTextContent('吳思穎');
  // This first request belongs to the opening. Waiting for it makes sure that the next message is
  // not covered by it.
  await expect.poll(() => site.askedFor(conversationEndpoints.markRead)).toHaveLength(1);
  await colleagueWrites(site, CHATS.withWu, '我到樓下了', { senderId: 'wu' });
  await connect();
  await expect.element(messages).toHaveTextContent('我到樓下了');
  // The message that arrived after the first request needs a second one, or it would stay unread.
  await expect.poll(() => site.askedFor(conversationEndpoints.markRead)).toHaveLength(2);
  await expect.element(row('吳思穎')).not.toHaveTextContent('則未讀');
});

test('in a hidden window the open conversation causes notifications too, and is marked as read when the window returns', async () => {
  const { site, alerted } = await openWithChen();
  // The conversation is still open, but nobody can see it, so the message must be both reported
  // and counted as unread.
  setPageHidden(true);
  await colleagueWrites(site, CHATS.withChen, '在嗎');
  await expect.poll(alerted).toEqual(['陳柏翰：在嗎']);
  await expect.element(row('陳柏翰')).toHaveTextContent('1 則未讀');
  setPageHidden(false);
  await expect.element(row('陳柏翰')).not.toHaveTextContent('則未讀');
});

test('in another app new messages cause one notification for each conversation, and a press on it opens the conversation', async () => {
  const { site, router, shown, alerted } = await openWithChen();
  await router.navigate('/board');
  await expect.element(page.getByText('看板頁')).toBeVisible();
  // Holding the sync makes both customer messages arrive together. Two messages of one
  // conversation then give one notification, with the words of the newer one.
  await site.sync.hold();
  await site.services.chat.customerWrites(CHATS.facebook, { content: '您好' });
  await site.services.chat.customerWrites(CHATS.facebook, { content: '還有名額嗎' });
  await site.sync.release();
  await expect.poll(alerted).toEqual(['Kevin Tsai：還有名額嗎']);
  // This conversation was open before the app was left. In another app it counts as unseen, so it
  // gets a notification of its own.
  await colleagueWrites(site, CHATS.withChen, '在嗎');
  await expect.poll(alerted).toEqual(['Kevin Tsai：還有名額嗎', '陳柏翰：在嗎']);

  // Index 1 is the notification of 陳柏翰, as the one of Kevin Tsai came first.
  shown[1]!.press();
  await expect.element(messages).toHaveTextContent('在嗎');
  await expect.element(row('陳柏翰')).not.toHaveTextContent('則未讀');
  expect(shown).toHaveLength(2);
});

test('a notification that is pressed after the app was left opens its conversation', async () => {
  const { site, router, shown, alerted } = await openWithChen();
  await site.services.chat.customerWrites(CHATS.facebook, { content: '還有名額嗎' });
  await expect.poll(alerted).toEqual(['Kevin Tsai：還有名額嗎']);
  await router.navigate('/board');
  await expect.element(page.getByText('看板頁')).toBeVisible();

  // The notification was made while the app was open and is pressed after it was left, so the
  // press has to bring the app back as well.
  shown[0]!.press();
  await expect.element(messages).toHaveTextContent('還有名額嗎');
  // The app was opened on the internal tab, so the path also shows that the press chose the tab of
  // the customer's conversation.
  expect(location.pathname).toBe(`/conversation/external/${CHATS.facebook}`);
});
