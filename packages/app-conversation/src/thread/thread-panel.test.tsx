/*
 * Tests the thread panel in a browser, through the whole conversation app and a seeded test site.
 * Every test starts with openThread, which opens the same thread of three replies and returns the
 * id of its first message. Requests are held or disturbed, and syncing is held, to stop the app in
 * states that otherwise last only a moment. The checks then compare what the panel shows with what
 * the site has saved.
 */
import { messageEndpoints } from '@velmora/core/conversation/requests/message-endpoints';
import { animationsEnded } from '@velmora/test-kit/animations-ended';
import { openApp } from '@velmora/test-kit/apps/open-app';
import {
  chatScreen,
  colleagueWrites,
  SEEDED_CHATS as CHATS,
} from '@velmora/test-kit/conversation/conversation-screen';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { withMotion } from '@velmora/test-kit/with-motion';
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import ConversationApp from '../conversation-app';

withMotion();

const { row, messages, button } = chatScreen;
/**
 * A locator searches again each time it is used, so these can be defined before the panel exists
 * and stay valid after it is closed and reopened.
 */
const panel = page.getByRole('region', { name: '回覆串' });
const box = panel.getByPlaceholder('輸入訊息...');
const replies = panel.getByTestId('thread-reply');
const unsent = panel.getByTestId('unsent-message');

async function openThread() {
  const app = await openApp({
    app: ConversationApp,
    at: `/conversation/internal/${CHATS.atrium}`,
    seed: ['conversation'],
  });
  // A wrong count might be visible for only a moment, and a check that polls could miss it. The
  // observer notes the count at each change of the page, and undefined while there is no panel. It
  // has to start before the click.
  const counts = new Set<string | undefined>();
  const count = panel.getByText(/^\d+ 則回覆$/);
  const watch = new MutationObserver(() => counts.add(count.query()?.textContent));
  watch.observe(document.body, { childList: true, subtree: true, characterData: true });
  await button('3 則回覆').click();
  await expect.element(replies).toHaveLength(3);
  watch.disconnect();
  // While the replies are being read, the panel must not say that there are none.
  expect(counts).not.toContain('0 則回覆');
  // While the panel slides in, the text of the messages wraps differently, and they would move away from the mouse.
  await animationsEnded();
  // The text must be exactly that of the seed. Otherwise no row is found, and reading the id below
  // throws.
  const [parent] = await app.site.tables.chat_messages.where({
    content: '平面圖第二版。樟樹保留，木平台往南移了 60 公分。',
  });
  return { ...app, parentId: parent!.id };
}

test('a reply is added to its thread, can get a reaction, and the list follows its end', async () => {
  const { site, parentId } = await openThread();
  await expect.element(panel).toHaveTextContent('平面圖第二版');
  // The thread shows only the text of its first message, not its attached plan.
  expect(panel.getByAltText('平面圖-第二版.svg').query()).toBeNull();
  await expectAccessible();

  // As long as the request is held, a reply in the panel can only come from the app itself and not
  // from the site's answer.
  const held = await site.hold(messageEndpoints.reply);
  await box.fill('管委會同意了');
  await userEvent.keyboard('{Enter}');
  await expect.element(replies.last()).toHaveTextContent('管委會同意了');
  // The reply belongs in the thread alone. The main list must not show it now, nor after the
  // request, when only its count goes from 3 to 4.
  await expect.element(messages).not.toHaveTextContent('管委會同意了');
  await held.release();
  await expect.element(messages).toHaveTextContent('4 則回覆');
  await expect.element(messages).not.toHaveTextContent('管委會同意了');

  await replies.last().hover();
  await replies.last().getByRole('button', { name: '新增表情' }).click();
  await button('愛心').first().click();
  await expect
    .element(replies.last().getByRole('button', { name: '愛心 1' }))
    .toHaveAttribute('aria-pressed', 'true');

  // Together with the 3 seeded replies and the one just sent, this makes 16. The last one is in
  // view only if the list has followed its end.
  for (let count = 1; count <= 12; count++)
    await colleagueWrites(site, CHATS.atrium, `第 ${count} 點`, { parentId });
  await expect.element(panel.getByText('第 12 點')).toBeInViewport();
});

test('a reply that was not sent and the text of the send box are kept for their own thread', async () => {
  const { site, parentId, expectError } = await openThread();
  // Only the first request for this thread fails, so sending again at the end of the test
  // succeeds.
  await site.disturb({ path: `/api/message/messages/${parentId}/thread`, answer: { status: 500 }, times: 1 });
  await box.fill('沒送出的回覆');
  await userEvent.keyboard('{Enter}');
  await expectError('Error sending thread reply:');
  await expect.element(unsent).toHaveTextContent('沒送出的回覆');
  // The box still has the focus, so this becomes a draft next to the failed reply. Both must come
  // back later.
  await userEvent.keyboard('只給這一串');

  // Another thread, opened in the same panel, must show neither the failed reply nor the draft.
  await button('1 則回覆').click();
  await expect.element(panel).toHaveTextContent('再往樹那邊靠一點');
  await expect.element(unsent).not.toBeInTheDocument();
  await expect.element(box).toHaveValue('');

  // Going to another conversation closes the panel, so what is found afterwards was kept outside
  // of it.
  await row('吳思穎').click();
  await expect.element(panel).not.toBeInTheDocument();
  await row('中庭改造').click();
  // The reply can be found from outside the thread.
  await button('3 則回覆 未送出').click();
  await expect.element(box).toHaveValue('只給這一串');
  await button('再送一次').click();
  await expect.element(replies.last()).toHaveTextContent('沒送出的回覆');
  await expect.element(unsent).not.toBeInTheDocument();
});

test('a reply whose response was lost does not stay in the send box', async () => {
  const { site, parentId, expectError } = await openThread();
  // The site saves the reply, but the app never gets the answer. The app has to find out by itself
  // that the reply has arrived.
  await site.disturb({ path: messageEndpoints.reply.path, loseResponse: true, times: 1 });
  await box.click();
  await userEvent.keyboard('收得到嗎{Enter}');
  await expect.element(replies.last()).toHaveTextContent('收得到嗎');
  await expect.element(box).toHaveValue('');
  await expect.element(panel.getByRole('alert')).not.toBeInTheDocument();

  // Rows sync in their order. Without its row, nobody would know whether the first reply has arrived.
  await expect.poll(() => site.tables.chat_messages.where({ content: '收得到嗎' })).toHaveLength(1);
  await colleagueWrites(site, CHATS.atrium, '收到', { parentId });
  await expect.element(panel.getByText('收到', { exact: true })).toBeInTheDocument();

  // If it is sent again before its row has synced, it is still saved only once.
  await site.sync.hold();
  // The request first waits, and its response is lost once it is released. That leaves time to
  // type the next reply while the first is on its way.
  const held = await site.hold(messageEndpoints.reply);
  await site.disturb({ path: messageEndpoints.reply.path, loseResponse: true, times: 1 });
  await userEvent.keyboard('有人在嗎');
  // 送出 is disabled while the program finds out whether the first reply has arrived.
  await expect.element(panel.getByRole('button', { name: '送出' })).toBeEnabled();
  // The second Enter comes while the first reply is still being sent. It must not send anything,
  // so its text stays in the box.
  await userEvent.keyboard('{Enter}還在嗎{Enter}');
  await expect.element(box).toHaveValue('還在嗎');
  await held.release();
  await expectError('Error sending thread reply:');
  await expect.element(unsent).toHaveTextContent('可能已經送出');
  await button('再送一次').click();
  // The site refuses it, because it has the first one. That takes its place once its row has synced.
  await expect.element(unsent).toHaveTextContent('這個 client_id 不能使用');
  // Now the saved row arrives and replaces the unsent message, which also makes the send button
  // usable again.
  await site.sync.release();
  await expect.element(unsent).not.toBeInTheDocument();
  await expect.element(panel.getByRole('button', { name: '送出' })).toBeEnabled();
  // Two attempts, but a single row: the repeated reply was not saved a second time.
  expect(await site.tables.chat_messages.where({ content: '有人在嗎' })).toHaveLength(1);
});

test('a thread that is opened again says that it is being read, although a reply just sent is there at once', async () => {
  const { site } = await openThread();
  // Without syncing, the reply just sent is known only to the app when the thread is opened again.
  await site.sync.hold();
  await box.fill('收到');
  await userEvent.keyboard('{Enter}');
  await expect.element(replies.last()).toHaveTextContent('收到');
  await panel.getByRole('button', { name: '關閉' }).click();
  await expect.element(panel).not.toBeInTheDocument();

  // The reading line may vanish quickly, so every text that the panel has had is collected.
  const shown = new Set<string | undefined>();
  const watch = new MutationObserver(() => shown.add(panel.query()?.textContent));
  watch.observe(document.body, { childList: true, subtree: true, characterData: true });
  onTestFinished(() => watch.disconnect());
  await messages.getByRole('button', { name: '則回覆' }).first().click();
  await expect.element(replies).toHaveLength(4);
  // A Set keeps the order of insertion, so this finds the earliest text that contained the reply.
  // That moment must also say that the thread is being read.
  const withReply = [...shown].find((text) => text?.includes('收到'));
  expect(withReply).toContain('讀取中');
});

test('a reply of a blocked member is hidden until it is revealed', async () => {
  await openThread();
  await replies.first().hover();
  await replies.first().getByRole('button', { name: '更多' }).click();
  await page.getByRole('menuitem', { name: '封鎖 張家豪' }).click();
  // The menu item only asks. This button confirms the block.
  await button('封鎖').click();
  await expect.element(panel).not.toHaveTextContent('南側有排水溝');
  await panel.getByRole('button', { name: '顯示' }).click();
  await expect.element(panel).toHaveTextContent('南側有排水溝');
});

test('the first message of a blocked member is hidden above its replies too', async () => {
  const { site, parentId } = await openThread();
  // The first message now has the same sender as the first reply, so blocking that member through
  // the reply must hide both.
  await site.tables.chat_messages.patch(parentId, { sender_id: 'chang' });
  // Makes sure that the text was there before the block. Otherwise its absence at the end would
  // prove nothing.
  await expect.element(panel).toHaveTextContent('平面圖第二版');
  await replies.first().hover();
  await replies.first().getByRole('button', { name: '更多' }).click();
  await page.getByRole('menuitem', { name: '封鎖 張家豪' }).click();
  await button('封鎖').click();
  await expect.element(panel).not.toHaveTextContent('平面圖第二版');
});

test('a message without replies opens an empty thread, which shows its content while it closes', async () => {
  await openThread();
  // The button has to be that of this very message, so the test goes from the text up to the
  // message's element and searches inside it.
  await messages.getByText(/植栽週五/).hover();
  await page
    .elementLocator((await messages.getByText(/植栽週五/).findElement()).closest('[data-message-id]')!)
    .getByRole('button', { name: '回覆串' })
    .click();
  await expect.element(panel).toHaveTextContent(/植栽週五.*0 則回覆尚無回覆/);

  // The element is kept from before the closing. Once removed, it still has its last content, so a
  // panel that emptied itself while it closed would be noticed.
  const leaving = await panel.findElement();
  await panel.getByRole('button', { name: '關閉' }).click();
  await expect.poll(() => leaving.isConnected).toBe(false);
  expect(leaving).toHaveTextContent('植栽週五');
});

test('in a narrow window the thread replaces the messages, which are at the same position afterwards', async () => {
  await page.viewport(800, 600);
  // The window gets its size back even if the test fails, so that later tests are not run in a
  // narrow one.
  onTestFinished(() => page.viewport(1280, 800));
  await openThread();
  // The messages may still be in the page. They only must not be visible.
  await expect.element(messages).not.toBeVisible();

  const leaving = await panel.findElement();
  await panel.getByRole('button', { name: '關閉' }).click();
  await expect.poll(() => leaving.isConnected).toBe(false);
  // The button that opened the thread is in view again without any scrolling by the test.
  await expect.element(button('3 則回覆')).toBeInViewport();
});
