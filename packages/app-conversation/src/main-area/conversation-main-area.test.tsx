/*
 * Drives the conversation app in a real browser against a simulated site, and checks both what the
 * person sees and what the site's tables hold. Every test but the last starts with `openChat`;
 * after that, the shared locators follow whichever chat is open, because they are looked up anew
 * at each use. Many tests force an order of events by holding, failing or losing a request, or by
 * holding the sync. Such a hold or disturbance has to be set before the click or key that it
 * should catch, and is released once the state in between has been reached.
 */
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { blockEndpoints } from '@velmora/core/conversation/blocks/person-block-requests';
import { conversationEndpoints } from '@velmora/core/conversation/requests/conversation-endpoints';
import { messageEndpoints } from '@velmora/core/conversation/requests/message-endpoints';
import { openApp, type OpenAppOptions } from '@velmora/test-kit/apps/open-app';
import {
  chatScreen,
  colleagueWrites,
  SEEDED_CHATS as CHATS,
} from '@velmora/test-kit/conversation/conversation-screen';
import { passTimeUntil } from '@velmora/test-kit/pass-time';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { pictureFile } from '@velmora/test-kit/picture-files';
import { setOnline } from '@velmora/test-kit/set-online';
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import ConversationApp from '../conversation-app';

const { row, tab, title, messages, box, button } = chatScreen;
const attached = page.getByRole('list', { name: '附件' }).getByRole('listitem');
/**
 * The timeout is set inside the frame's callback, so it runs as a later task, when that frame's
 * own callbacks are done. Scroll positions are measured after this wait, because a measurement in
 * the same task could still see the old layout.
 */
const nextFrame = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

/**
 * Opens an internal chat and returns once its messages and the chat list are on the screen. `more`
 * is spread last, so a test can replace a default, not just add to it.
 */
async function openChat(id: string, more: Partial<OpenAppOptions> = {}) {
  const app = await openApp({
    app: ConversationApp,
    at: `/conversation/internal/${id}`,
    seed: ['conversation'],
    ...more,
  });
  await app.connect();
  // A date separator appears only with messages, and the row only with the list. Without both
  // waits, a test could type or click while one of them is still empty.
  await expect.element(messages.getByTestId('date-separator').first()).toBeInTheDocument();
  await expect.element(row('中庭改造')).toBeVisible();
  return app;
}

/**
 * Builds a paste event with a real file in it, so the picture takes the same way in as one from
 * the clipboard. The event has to bubble to reach handlers above the box. On return the attachment
 * is visible, but its upload may still be running.
 */
async function pastePicture() {
  const clipboardData = new DataTransfer();
  clipboardData.items.add(await pictureFile('現場.png'));
  (await box.findElement()).dispatchEvent(
    new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
  );
  await expect.element(attached).toBeVisible();
}

test('however late the sync is, a message with a picture is shown exactly once, with its picture', async () => {
  const { site, store } = await openChat(CHATS.withWu);
  // Gives one number for each drawn message with this text: how many copies of the picture it
  // contains. Joined, "1" is one message with its picture, "1,1" is a message shown twice, "0" is
  // one without its picture, and an empty result means that no message is shown.
  const pictureCounts = () =>
    [...document.querySelectorAll('[data-message-id]')]
      .filter((message) => message.textContent.includes('看這張'))
      .map((message) => message.querySelectorAll('img[alt="現場.png"]').length);
  await box.fill('看這張');
  await pastePicture();
  // With both the sync and the attachments held, the app can only show its own copy of the message
  // at first. The two are then released one after the other, which makes the row arrive before its
  // picture.
  await site.sync.hold();
  const releaseAttachments = await site.services.chat.holdAttachments();
  await button('送出').click();

  // The first reading is taken right after the click, so the message has to be drawn by then. The
  // observer adds a reading after each change to the tree, which also catches a duplicate or a
  // missing picture that a poll would be too slow to see.
  const seen = new Set([pictureCounts().join()]);
  const watch = new MutationObserver(() => seen.add(pictureCounts().join()));
  watch.observe(document.body, { subtree: true, childList: true });
  onTestFinished(() => watch.disconnect());

  await expect.poll(() => site.tables.chat_messages.where({ content: '看這張' })).toHaveLength(1);
  await site.sync.release();
  await expect.element(row('吳思穎')).toHaveTextContent('看這張');
  // Reads the synced row from the local database, for its id and to prove that it came without the
  // picture. If `metadata` already held it, the rest of the test would show nothing about a late
  // attachment.
  const { id, metadata } = await store
    .powerSync()!
    .get<{ id: string; metadata: string }>("SELECT * FROM chat_messages WHERE content = '看這張'");
  expect(metadata).not.toContain('pics');

  await releaseAttachments();
  // The set is judged only when an element with the saved row's id is on the screen, so that it
  // covers the time up to and including that row's display.
  await expect.poll(() => document.querySelector(`[data-message-id="${id}"]`)).not.toBeNull();
  expect([...seen]).toEqual(['1']);
});

test('if the site fails, a message stays in its place in the list, from which it can be sent again', async () => {
  const { site, expectError } = await openChat(CHATS.withWu);
  const path = `/api/message/conversations/${CHATS.withWu}/messages`;
  // Only the first request fails. The message 丙, sent next, gets through, which is why the failed
  // 乙 has to keep its place above it.
  await site.disturb({ path, answer: { status: 500 }, times: 1 });
  await box.fill('乙');
  await userEvent.keyboard('{Enter}');
  await expect.element(messages.getByRole('alert')).toHaveTextContent('訊息未送出，請再試一次');
  await expectError('Error sending message:');
  await userEvent.keyboard('丙{Enter}');
  await expect.element(box).toHaveValue('');
  await userEvent.keyboard('丁');
  await expect.element(messages).toHaveTextContent(/乙.*再送一次.*丙/);
  // The half-written 丁 has to survive the failure and everything around it; text in the box is not
  // replaced by the message that failed.
  await expect.element(box).toHaveValue('丁');

  // If sending the message again fails too, it returns to its old place in the list, which scrolls into view.
  for (let count = 1; count <= 15; count++) await colleagueWrites(site, CHATS.withWu, `第 ${count} 點`);
  await expect.element(messages).toHaveTextContent('第 15 點');
  await site.disturb({ path, answer: { status: 500 }, times: 1 });
  await button('再送一次').click();
  await expectError('Error sending message:');
  await expect.element(messages).toHaveTextContent(/乙.*再送一次.*丙/);
  await expect.element(button('再送一次')).toBeInViewport();

  await button('再送一次').click();
  await expect.element(messages).not.toHaveTextContent('再送一次');
  // A successful second attempt counts as a new arrival: the message moves from above 丙 to below
  // it, on the screen and in the table.
  await expect.element(messages).toHaveTextContent(/丙.*乙/);
  // 丁 is in the pattern although it was never sent, so a draft that went out by mistake would make
  // the comparison fail.
  const sent = async () =>
    (await site.tables.chat_messages.all())
      .map(({ content }) => content)
      .filter((content) => /[乙丙丁]/.test(content ?? ''));
  await expect.poll(sent).toEqual(['丙', '乙']);
});

test('a message that fails after another chat was opened is reported, and stays in its own', async () => {
  const { site, expectError } = await openChat(CHATS.withWu);
  // The request is kept waiting so that the other chat can be opened between sending and failing.
  // `arrived()` has to come before the click on the row, or the request might not have started
  // yet.
  const held = await site.hold(messageEndpoints.send);
  await site.disturb({ path: messageEndpoints.send.path, answer: { status: 500 }, times: 1 });
  await box.fill('下午三點見');
  await userEvent.keyboard('{Enter}');
  await held.arrived();
  await row('陳柏翰').click();
  await held.release();
  await expectError('Error sending message:');
  await expect.element(page.getByText('訊息還在原對話裡，可以從那裡再送一次。')).toBeVisible();

  await row('吳思穎').click();
  await expect.element(messages).toHaveTextContent(/下午三點見.*訊息未送出/);
  // The failure was set for one request only, so this attempt succeeds. The single row in the
  // table shows that the failed attempt left nothing behind.
  await button('再送一次').click();
  await expect.poll(() => site.tables.chat_messages.where({ content: '下午三點見' })).toHaveLength(1);
});

test('a reply that a customer never gets is reported, and marked in the list', async () => {
  const { site } = await openChat(CHATS.withWu);
  await tab('客戶').click();
  await expect.element(row('INSTAGRAM 客戶')).toHaveTextContent('傳送失敗');
  await row('許小芸').click();
  await box.fill('已經寄出了');
  await userEvent.keyboard('{Enter}');
  // Leaves the chat before the delivery fails, so the report has to appear while another
  // customer's chat is open.
  await row('Kevin Tsai').click();
  await expect.poll(() => site.tables.chat_messages.where({ content: '已經寄出了' })).toHaveLength(1);

  const [reply] = await site.tables.chat_messages.where({ content: '已經寄出了' });
  // The site had accepted the reply, so no request fails here. The failure is written into the
  // saved row and reaches the app as a change to its data.
  const metadata = JSON.stringify({ external_send_status: 'failed' });
  await site.tables.chat_messages.patch(reply!.id, { metadata });
  await expect.element(page.getByText('訊息沒有送達客戶')).toBeVisible();
  await expect.element(row('許小芸')).toHaveTextContent('傳送失敗');
});

test('a reply that the platform only refuses after its row has synced is reported', async () => {
  const { site } = await openChat(CHATS.withWu);
  // Holds back the end of the send while the row itself can already sync. The test arranges no
  // failure of its own; the refusal for this customer comes with `respond()`.
  const respond = await site.services.chat.holdAttachments();
  await tab('客戶').click();
  await row('INSTAGRAM 客戶').click();
  await box.fill('還需要估價嗎');
  await userEvent.keyboard('{Enter}');
  await expect.element(row('INSTAGRAM 客戶')).toHaveTextContent('還需要估價嗎');
  await row('Kevin Tsai').click();
  // Waits until the other chat is really open, because the response must arrive after the first
  // one was left.
  await expect.element(title).toHaveTextContent('Kevin Tsai');
  await respond();
  await expect.element(page.getByText('訊息沒有送達客戶')).toBeVisible();
});

test('a message whose response was lost is sent once, and its text does not stay in the send box', async () => {
  const { site, expectError } = await openChat(CHATS.withWu);
  // On a busy computer, the row may sync only after the program has stopped looking for it.
  expectError('Error sending message:').catch(() => {});
  // The site saves the message but the app gets no answer, so it has to find out from the synced
  // row that the message was sent.
  await site.disturb({ path: messageEndpoints.send.path, loseResponse: true, times: 1 });
  await box.click();
  await userEvent.keyboard('收得到嗎{Enter}');
  await expect.element(messages).toHaveTextContent('收得到嗎');
  await expect.element(box).toHaveValue('');
  await expect.element(page.getByRole('main').getByRole('alert')).not.toBeInTheDocument();

  // The first Enter meets an empty box and must send nothing. If the text had stayed there, this
  // key would send it a second time.
  await userEvent.keyboard('{Enter}下一則');
  await expect.element(button('送出')).toBeEnabled();
  await userEvent.keyboard('{Enter}');
  await expect.element(messages).toHaveTextContent(/收得到嗎.*下一則/);
  expect(await site.tables.chat_messages.where({ content: '收得到嗎' })).toHaveLength(1);
});

test('a message that is sent again before its row has synced is saved once, and a changed one is new', async () => {
  const { site, expectError } = await openChat(CHATS.withWu);
  // The person's last two messages on the site. A duplicate further back is cut off by
  // `slice(-2)`, so the count at the end of the test is needed as well.
  const sent = async () =>
    (await site.tables.chat_messages.where({ sender_id: 'lin' })).slice(-2).map(({ content }) => content);
  // While the sync is held, no row can tell the app that its message arrived, so each attempt ends
  // in doubt rather than in success.
  await site.sync.hold();
  await box.click();
  await pastePicture();
  // Three sends are typed in this test. The higher number leaves room for further requests, so
  // that none of the three gets its response.
  await site.disturb({ path: messageEndpoints.send.path, loseResponse: true, times: 16 });
  await userEvent.keyboard('收得到嗎');
  // Enter does nothing while the picture is being uploaded.
  await expect.element(button('送出')).toBeEnabled();
  await userEvent.keyboard('{Enter}');
  // Each turn puts the failed message back in the box and sends it again: the first time
  // unchanged, which must not save a second row, and the second time with "？" added, which must
  // save one.
  for (const again of ['{Enter}', '？{Enter}']) {
    const failure = page.getByRole('main').getByRole('alert');
    // The site is asked several times whether it has the message.
    await passTimeUntil(() => failure.query());
    await expect.element(failure).toHaveTextContent('可能已經送出');
    await expectError('Error sending message:');
    await button('放回輸入框').click();
    await expect.element(box).toHaveValue('收得到嗎');
    await userEvent.keyboard(again);
  }
  await expect.poll(sent).toEqual(['收得到嗎', '收得到嗎？']);
  // The last message must be settled before the test ends.
  await site.sync.release();
  // The third send has no turn of its own in the loop. Its row settles it once the sync runs, and
  // this wait keeps it from leaking into the next test.
  await expect.poll(() => pageUnsavedWork.isLostBy('close')).toBe(false);
  expect(await site.tables.chat_messages.where({ content: '收得到嗎' })).toHaveLength(1);
});

test("at the bottom the newest message stays in view; after scrolling up, only the person's own message scrolls the list", async () => {
  const { site } = await openChat(CHATS.atrium);
  const list = await messages.findElement();
  // The pixels still hidden below the visible part. With a scroll height of 1200, a client height
  // of 500 and a scroll position of 700 it gives 0; scrolled up by 400, it gives 400.
  const toBottom = () => Math.round(list.scrollHeight - list.clientHeight - list.scrollTop);
  const arrive = async (content: string) => {
    await colleagueWrites(site, CHATS.atrium, content);
    await expect.element(messages).toHaveTextContent(content);
    await nextFrame();
  };

  await box.click();
  // Each turn adds a line to the box, which takes height from the list, and each second turn also
  // brings in a message. Either could push the newest message out of view. One pixel is allowed
  // for rounding.
  for (let line = 1; line <= 8; line++) {
    await userEvent.keyboard('a{Shift>}{Enter}{/Shift}');
    if (line % 2 === 0) await arrive(`來訊 ${line}`);
    await expect.poll(toBottom).toBeLessThanOrEqual(1);
  }

  list.scrollTop -= 400;
  await nextFrame();
  const reading = await messages.getByText('五年，另外兩家都是兩年。').findElement();
  // Remembers where a message is on the screen, not the scroll position, since that is what a
  // reader would see jump. It may not move when a message arrives, nor when the box shrinks from
  // many lines to one.
  const { top } = reading.getBoundingClientRect();
  await arrive('看舊訊息時來的');
  await box.fill('一行');
  await nextFrame();
  expect(reading.getBoundingClientRect().top).toBe(top);

  // Held so that the scroll to the bottom can be seen to follow the key press, not the response.
  const held = await site.hold(messageEndpoints.send);
  await userEvent.keyboard('{Enter}');
  await expect.poll(toBottom).toBeLessThanOrEqual(1);

  await held.arrived();
  // Scrolls up again while the request is still under way. The response and the synced row must
  // then leave the list where it is.
  list.scrollTop -= 400;
  await nextFrame();
  const readingOn = toBottom();
  await held.release();
  await expect.poll(() => site.tables.chat_messages.where({ content: '一行' })).toHaveLength(1);
  // Waits for the text in the chat list too, so that the sent message has come back to the page
  // before the position is compared.
  await expect.element(row('中庭改造')).toHaveTextContent('一行');
  await nextFrame();
  expect(toBottom()).toBe(readingOn);
});

test('text and attachments are kept for their own conversation', async () => {
  await openChat(CHATS.withWu);
  await box.fill('這位客人很難搞');
  await pastePicture();
  await tab('客戶').click();
  await row('許小芸').click();
  // Waits for the empty box first. The attachment is then checked once, without waiting, so it has
  // to be gone together with the text.
  await expect.element(box).toHaveValue('');
  expect(attached.query()).toBeNull();

  await tab('內部').click();
  await row('陳柏翰').click();
  await box.fill('午餐');
  await row('吳思穎').click();
  await expect.element(box).toHaveValue('這位客人很難搞');
  await expect.element(attached).toBeVisible();
});

test.each(['open', 'left for another one'])(
  'text that was written in a group is offered to a person who is removed from it while it is %s',
  async (group) => {
    const { site, copied } = await openChat(CHATS.harbour);
    await box.fill('進貨單我');
    // The text is entered in two steps, and the copied text has to contain both, so an offer made
    // from an early state of the box would fail.
    await userEvent.keyboard('還在對');
    if (group !== 'open') await row('陳柏翰').click();
    const own = await site.tables.chat_conversation_participants.find({
      conversation_id: CHATS.harbour,
      participant_id: 'lin',
    });
    await site.tables.chat_conversation_participants.remove(own!.id);
    await expect.element(page.getByText('你已不在「港邊書店」裡')).toBeVisible();
    // Only the open group takes its box with it. In the other case the box on the screen belongs
    // to 陳柏翰's chat and stays.
    if (group === 'open') expect(box.query()).toBeNull();
    await button('複製訊息').click();
    await expect.poll(() => copied).toEqual(['進貨單我還在對']);
  },
);

test('a message that is on its way while the person is removed from the group is offered for copying, with what they have typed since', async () => {
  const { site, copied, expectError } = await openChat(CHATS.harbour);
  const held = await site.hold(messageEndpoints.send);
  await box.click();
  // One stroke of typing leaves two texts at risk: the part before Enter is in a request, the part
  // after it is a draft.
  await userEvent.keyboard('進貨單對完了{Enter}還有兩箱');
  await held.arrived();
  const own = await site.tables.chat_conversation_participants.find({
    conversation_id: CHATS.harbour,
    participant_id: 'lin',
  });
  await site.tables.chat_conversation_participants.remove(own!.id);
  await expect.element(box).not.toBeInTheDocument();
  // The response comes after the removal and is an error, so the sent text is lost later than the
  // draft and gets an offer of its own.
  await held.release();
  await expectError('找不到這個對話。');
  // The draft's offer comes first. With `at` 0 there are two copy buttons, and with `at` 1 one is
  // left, so `first()` picks the next offer each time.
  for (const [at, lost] of ['還有兩箱', '進貨單對完了'].entries()) {
    // A toast is still drawn for a moment after it was closed.
    await expect.poll(() => button('複製訊息').elements()).toHaveLength(2 - at);
    await button('複製訊息').first().click();
    await expect.poll(() => copied).toContain(lost);
  }
  // That hint tells the person to send again from the original chat, which they can no longer
  // open.
  await expect.element(page.getByText('訊息還在原對話裡')).not.toBeInTheDocument();
});

test('"@" in a group lists its other members and then its workflow, and the chosen mention is sent', async () => {
  const { site } = await openChat(CHATS.atrium);
  await expectAccessible();
  await box.click();
  await userEvent.keyboard('@');
  const options = () =>
    page
      .getByRole('option')
      .elements()
      .map(({ textContent }) => textContent);
  // The person is missing from the list, and the workflow comes after the people.
  await expect.poll(options).toEqual(['陳柏翰', '黃雅婷', '張家豪', '週報工作流']);
  // The first option is marked at the start, so one step down reaches 黃雅婷. The first Enter chooses
  // the mention and adds a space, and the second sends the message. The person's id travels in the
  // metadata, not in the text.
  await userEvent.keyboard('{ArrowDown}{Enter}ok{Enter}');
  await expect
    .poll(() => site.tables.chat_messages.where({ content: '@黃雅婷 ok' }))
    .toMatchObject([{ metadata: expect.stringContaining('"huang"') }]);

  await row('陳柏翰').click();
  await box.click();
  await userEvent.keyboard('@');
  expect(options()).toEqual([]);
});

test('offline, the conversations can be read, and what is written stays in its box', async () => {
  const { site } = await openChat(CHATS.withWu);
  await box.click();
  setOnline(false);
  // Enter neither sends nor clears the box while offline, so 丙 lands right behind 乙.
  await userEvent.keyboard('乙{Enter}丙');
  await expect.element(box).toHaveValue('乙丙');
  await expect.element(button('目前離線,無法送出訊息')).toBeDisabled();

  await row('陳柏翰').click();
  await expect.element(messages).toHaveTextContent('中午要不要一起吃飯');
  const marked = async () => (await site.askedFor(conversationEndpoints.markRead)).map(({ path }) => path);
  const mark = expect.stringContaining(CHATS.withChen);
  // Opening a chat offline must not ask the site to mark it as read. The request is made up for
  // once the connection is back.
  expect(await marked()).not.toContainEqual(mark);
  setOnline(true);
  await expect.poll(marked).toContainEqual(mark);
  // Being online again does not send the text by itself; it takes the Enter below.
  expect(await site.askedFor(messageEndpoints.send)).toEqual([]);
  await row('吳思穎').click();
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => site.tables.chat_messages.where({ content: '乙丙' })).toHaveLength(1);
});

test('a search result is scrolled to and can be answered at once, and its picture can be opened', async () => {
  await openChat(CHATS.atrium);
  await button('搜尋訊息').click();
  await page.getByPlaceholder('搜尋此對話的訊息...').fill('正式開工');
  await page.getByRole('dialog').getByText('正式開工').click();
  // Typed without a click into the box, so choosing a result has to close the dialog and put the
  // focus there.
  await userEvent.keyboard('ok 9:00');
  await expect.element(box).toHaveValue('ok 9:00');
  await expect.element(messages.getByText(/正式開工/)).toBeInViewport();

  await messages.getByAltText('平面圖-第二版.svg').click();
  await expect.element(page.getByRole('dialog', { name: '平面圖-第二版.svg' })).toBeVisible();
});

test('a search result that is a reply opens its thread', async () => {
  await openChat(CHATS.atrium);
  await button('搜尋訊息').click();
  await page.getByPlaceholder('搜尋此對話的訊息...').fill('檢修口');
  await page.getByRole('dialog').getByText('檢修口').click();
  const thread = page.getByRole('region', { name: '回覆串' });
  await expect.element(thread.getByText(/檢修口/)).toBeVisible();
  await expect.element(thread.getByRole('textbox')).toHaveFocus();
  await expect.element(messages.getByText(/樟樹保留/)).toBeInViewport();
});

test('a search result names its sender in the same way as the messages, also if the site leaves them out', async () => {
  // With the names left out of the site's answers, the app has to work them out itself, for a
  // colleague first and then for a customer.
  await openChat(CHATS.atrium, { leavesOut: 'everything' });
  const result = page.getByRole('dialog').getByRole('listitem');
  const searchFor = async (words: string) => {
    await button('搜尋訊息').click();
    await page.getByPlaceholder('搜尋此對話的訊息...').fill(words);
  };
  await searchFor('檢修口');
  await expect.element(result).toHaveTextContent('張家豪');
  await userEvent.keyboard('{Escape}');

  await tab('客戶').click();
  await row('許小芸').click();
  await searchFor('還有貨嗎');
  await expect.element(result).toHaveTextContent('許小芸');
});

test('the messages and the preview of a blocked member are hidden, and a message can be revealed', async () => {
  await openChat(CHATS.withChen);
  // The buttons of a message are reached by hovering over it. `last()` picks the one that belongs
  // to the newest message.
  await messages.getByText(/中午要不要/).hover();
  await button('更多').last().click();
  await page.getByRole('menuitem', { name: '封鎖 陳柏翰' }).click();
  await button('封鎖').click();
  await expect.element(row('陳柏翰')).toHaveTextContent('已封鎖的成員傳送的訊息');
  await expect.element(messages).not.toHaveTextContent('中午要不要');
  await button('顯示').last().click();
  await expect.element(messages).toHaveTextContent('中午要不要');
});

test('a member who was not blocked is reported, also if the person has opened another app', async () => {
  // The second app draws nothing. Going to it takes the conversation app off the screen while the
  // request is open.
  const { site, router } = await openChat(CHATS.withChen, { apps: { board: () => null } });
  await messages.getByText(/中午要不要/).hover();
  await button('更多').last().click();
  await page.getByRole('menuitem', { name: '封鎖 陳柏翰' }).click();
  const held = await site.hold(blockEndpoints.block);
  const { method, path } = blockEndpoints.block;
  await site.disturb({ method, path, times: 1, answer: { status: 500 } });
  await button('封鎖').click();
  await held.arrived();
  await router.navigate('/board');
  // The dialog has to be gone before the request fails, or the report could still come from the
  // page that was left.
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
  await held.release();
  await expect.element(page.getByText('「封鎖 陳柏翰」：儲存失敗')).toBeVisible();
});

test('a conversation with 40,000 messages opens at the newest one', { timeout: 120_000 }, async () => {
  // The messages are 10 ms apart, so the last one is 399,990 ms after the start. Starting an hour
  // back puts it about 53 minutes ago, and no message lies in the future.
  const start = Date.now() - 3_600_000;
  const chat_messages = Array.from({ length: 40_000 }, (_, index) => ({
    id: `long-${index}`,
    conversation_id: CHATS.withWu,
    sender_type: 'App\\User\\User',
    sender_id: 'wu',
    type: 'text',
    content: `第 ${index} 則`,
    created_at: new Date(start + index * 10).toISOString(),
  }));
  await openApp({
    app: ConversationApp,
    at: `/conversation/internal/${CHATS.withWu}`,
    seed: ['conversation'],
    data: { chat_messages },
  });
  await expect.element(title).toHaveTextContent('吳思穎');
  // The newest message has the index 39,999. The poll gives up before the test's own limit of 120
  // seconds, so a failure points to this line.
  await expect
    .poll(() => document.querySelector('[data-message-id=long-39999]'), { timeout: 100_000 })
    .not.toBeNull();
});
