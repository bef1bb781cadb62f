/*
 * Runs the whole app against a practice site and follows scheduled messages from the send box to
 * the list and back. The tests act through the screen, then look at the site's table and at the
 * requests it received. Changing the table directly plays the part of another device or of the
 * site itself. Requests are held or answered with an error where the order of events matters, and
 * have to be released before the result is checked.
 */
import { conversationEndpoints } from '@velmora/core/conversation/requests/conversation-endpoints';
import { scheduledMessageEndpoints as endpoints } from '@velmora/core/conversation/scheduled/scheduled-message-requests';
import { firstBoxes } from '@velmora/hooks/conversation/flows/create-internal-conversation';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { chatScreen, SEEDED_CHATS as CHATS } from '@velmora/test-kit/conversation/conversation-screen';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { clickAgain } from '@velmora/test-kit/mouse';
import { setOnline } from '@velmora/test-kit/set-online';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import ConversationApp from '../conversation-app';

const { row, title, messages, box, button } = chatScreen;
/**
 * The name must match exactly, because other dialogs may have names that contain these words.
 */
const list = page.getByRole('dialog', { name: '排程訊息', exact: true });
const thread = page.getByRole('region', { name: '回覆串' });
const choice = (label: string) => page.getByRole('button', { name: label });
/**
 * An instant the given number of days from now; a day has 86,400,000 milliseconds. With -1 the
 * time has already passed.
 */
const inDays = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString();
/** All tests run in this time zone. */
const newYorkClock = (instant: unknown) =>
  new Date(instant as string).toLocaleTimeString('en-GB', { timeZone: 'America/New_York' });

/** The example data contains one scheduled message, in `harbour`. */
async function openChat(id: string, tab = 'internal') {
  const app = await openApp({
    app: ConversationApp,
    at: `/conversation/${tab}/${id}`,
    seed: ['conversation'],
  });
  // Waits until the example message was synced. A test that changed the table earlier could not
  // tell its own change from the first sync.
  await expect.element(page.getByTestId('waiting-count')).toHaveAttribute('data-count', '1');
  const table = app.site.tables.chat_scheduled_messages;
  const [seeded] = await table.all();
  // The body of the newest request to an endpoint, or undefined if there was none.
  const lastBody = async (endpoint: typeof endpoints.schedule | typeof endpoints.update) =>
    (await app.site.askedFor(endpoint)).at(-1)?.body;
  return { ...app, table, seeded: seeded!, lastBody };
}

test('in New York a message is sent at nine local time, while the chat keeps showing the Taipei time', async () => {
  const { table } = await openChat(CHATS.atrium);
  // An empty box has nothing to schedule.
  await expect.element(button('排程傳送')).toBeDisabled();
  await box.fill('@黃雅婷 記得借電梯');
  await button('排程傳送').click();
  await choice('明天 09:00').click();

  await expect.element(page.getByText(/^訊息將在 .*09:00 送出$/)).toBeVisible();
  await expect.element(box).toHaveValue('');
  const [saved] = await table.where({ conversation_id: CHATS.atrium });
  // Compares the saved instant in New York time. The seconds are included, so a time that is off
  // by part of a minute fails as well.
  expect(newYorkClock(saved!.send_at)).toBe('09:00:00');
  // The column holds JSON as text, so the quotes belong to the id that is searched for.
  expect(saved!.mentions).toContain('"huang"');
  // Written in Taipei time although the browser runs in New York. Only the scheduling follows the
  // person's own zone.
  await expect.element(messages).toHaveTextContent('林怡君09:32早安');

  await button('查看 1 則排程訊息').click();
  await expect.element(list.getByRole('listitem')).toHaveTextContent(/中庭改造.*09:00@黃雅婷 記得借電梯/);
  await expectAccessible();

  // With a time in the past the site sends the message. The open list must become empty and the
  // chat must show the text, without a reload.
  await table.patch(saved!.id, { send_at: inDays(-1) });
  await expect.element(list).toHaveTextContent('沒有排程訊息');
  await expect.element(messages).toHaveTextContent('記得借電梯');
});

test("an error keeps the text and the chosen time, and a late time shows a warning about the platform's time limit", async () => {
  const { site, table } = await openChat(CHATS.instagram, 'external');
  const answer = { status: 422, body: { errors: { send_at: ['這個時間不能排程。'] } } };
  // The error is given once, so the second try below reaches the site normally.
  await site.disturb({
    path: `/api/message/conversations/${CHATS.instagram}/scheduled-messages`,
    answer,
    times: 1,
  });
  await box.fill('估價單好了');
  await button('排程傳送').click();
  await expect.element(choice('下週一 09:00')).toHaveTextContent('Instagram 可能不會送出');
  await button('自訂時間…').click();
  await button('排程').click();
  await expect.element(page.getByText('這個時間不能排程。')).toBeVisible();
  await expect.element(box).toHaveValue('估價單好了');

  // Pressed again without choosing a time, which works only if the dialog kept the one from before
  // the error.
  await button('排程').click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await expect.element(box).toHaveValue('');
  // The refused try must not have left a message behind, so there is one and not two.
  expect(await table.where({ conversation_id: CHATS.instagram })).toHaveLength(1);
});

test('text that is being scheduled stays in the box and cannot be sent too, also after a visit of another chat', async () => {
  const { site, table } = await openChat(CHATS.atrium);
  await box.fill('記得借電梯');
  // Holds the answer, so that the steps up to the release happen while the message is still being
  // scheduled.
  const held = await site.hold(endpoints.schedule);
  await button('排程傳送').click();
  await choice('明天 09:00').click();
  await held.arrived();
  await row('吳思穎').click();
  await expect.element(box).toHaveValue('');
  await row('中庭改造').click();
  // The box was left and visited again, but the request still runs, so it must still be locked.
  await expect.element(button('排程傳送')).toBeDisabled();
  // Enter must not send the text a second time, and the words typed after it must not get into the
  // box.
  await userEvent.keyboard('{Enter}還有推車');
  await expect.element(box).toHaveValue('記得借電梯');
  await held.release();
  await expect.element(box).toHaveValue('');
  // One message in the table shows that the text was scheduled once.
  expect(await table.where({ conversation_id: CHATS.atrium })).toHaveLength(1);

  // The focus stays where the person has gone meanwhile.
  await box.fill('還有推車');
  const heldAgain = await site.hold(endpoints.schedule);
  await button('排程傳送').click();
  await choice('明天 09:00').click();
  await heldAgain.arrived();
  const search = page.getByPlaceholder('搜尋對話...');
  await search.click();
  await heldAgain.release();
  await expect.element(box).toHaveValue('');
  await expect.element(search).toHaveFocus();
});

test('what was written in a new chat with the same person comes into the box after the text that is being scheduled', async () => {
  const { site, table } = await openChat(CHATS.withWu);
  await button('新增內部對話').click();
  await page.getByRole('checkbox', { name: '陳柏翰' }).click();
  // Two requests overlap from here: the new chat is being created while a message in the existing
  // chat with the same person is being scheduled.
  const creating = await site.hold(conversationEndpoints.create);
  await button('建立對話').click();
  await creating.arrived();
  // These words are written in the new chat, which the site has not confirmed yet.
  await userEvent.keyboard('午餐吃什麼');
  await row('陳柏翰').click();
  await box.fill('記得帶傘');
  const scheduling = await site.hold(endpoints.schedule);
  await button('排程傳送').click();
  await choice('明天 09:00').click();
  await scheduling.arrived();
  // Counts what waits to come into the box of this chat. The number from before the release is
  // kept, so the check does not depend on earlier entries.
  const created = () => firstBoxes.getState()[CHATS.withChen]?.length ?? 0;
  const before = created();
  await creating.release();
  // The new chat must be settled before the scheduling is released, otherwise the order that is
  // tested here would be left to chance.
  await expect.poll(created).toBe(before + 1);
  await scheduling.release();
  // The scheduled text has left the box, and the waiting words have taken its place instead of
  // being lost or mixed with it.
  await expect.element(box).toHaveValue('午餐吃什麼');
  expect(await table.where({ content: '記得帶傘' })).toHaveLength(1);
});

test('a scheduled reply is counted in its thread and not in the chat around that, and the list of all of them leads to it', async () => {
  const { table } = await openChat(CHATS.atrium);
  await button('3 則回覆').click();
  await thread.getByPlaceholder('輸入訊息...').fill('@黃雅婷 檢修口的圖');
  await thread.getByRole('button', { name: '排程傳送' }).click();
  await choice('下週一 09:00').click();
  await expect.element(thread).toHaveTextContent('查看 1 則排程訊息');
  // Exactly one such button on the page: the one in the thread, and none above the send box of the
  // chat.
  await expect.element(button('查看 1 則排程訊息')).toHaveLength(1);
  // The text contains a name, but a reply in a thread is saved without mentions. The list is empty
  // JSON text, not an array.
  expect(await table.where({ conversation_id: CHATS.atrium })).toMatchObject([
    { mentions: '[]', parent_id: expect.any(String) },
  ]);

  await row('吳思穎').click();
  await expect.element(thread).not.toBeInTheDocument();
  // The example message and the reply: the number covers all chats, also those that are not open.
  await expect.element(page.getByTestId('waiting-count')).toHaveAttribute('data-count', '2');
  await button('排程訊息').click();
  // The row names the thread and not just the chat. Pressing it must bring back both.
  await list.getByText('中庭改造 的回覆串').click();
  await expect.element(title).toHaveTextContent('中庭改造');
  await expect.element(thread).toHaveTextContent('南側有排水溝');
});

test('an edit updates the mentions and can remove attachments, but not everything', async () => {
  const { table, seeded, lastBody } = await openChat(CHATS.harbour);
  const attachment = (id: number, name: string) => ({ id, name, url: 'data:,', mime_type: '', size: 1 });
  // Gives the example message an image and a file, as nothing can be attached in the edit dialog.
  await table.patch(seeded.id, {
    metadata: JSON.stringify({ pics: [attachment(1, '海報.png')], files: [attachment(2, '名單.csv')] }),
  });
  await button('查看 1 則排程訊息').click();
  await expect.element(list).toHaveTextContent('1 張圖片、1 個檔案');
  await button('編輯').click();
  // Nothing was changed yet, so there is nothing to save.
  await expect.element(button('儲存')).toBeDisabled();
  await button('移除 海報.png').click();
  // Another device changes the text while the dialog is open. The text box here was not touched,
  // so the save must send the new text along with the removed image and not put the old one back.
  await table.patch(seeded.id, { content: '在另一台裝置改的字' });
  await expect.element(list).toHaveTextContent('在另一台裝置改的字');
  await button('儲存').click();
  await expect.element(list).not.toHaveTextContent('1 張圖片');
  expect(await lastBody(endpoints.update)).toEqual({
    content: '在另一台裝置改的字',
    mentions: [],
    remove_pics: [1],
    remove_files: [],
  });

  await button('編輯').click();
  // A space counts as a change but not as text. Saving is possible as long as the file is left,
  // and no longer once that is removed too.
  await page.getByLabelText('訊息內容').fill(' ');
  await expect.element(button('儲存')).toBeEnabled();
  await button('移除 名單.csv').click();
  await expect.element(button('儲存')).toBeDisabled();

  await page.getByLabelText('訊息內容').fill(' @吳思穎 今天截止 ');
  await button('儲存').click();
  await expect.element(list.getByRole('listitem')).toHaveTextContent('@吳思穎 今天截止編輯');
  // The spaces at both ends are gone, and the name became a mention. `remove_pics` is empty
  // because the image went with the save before.
  expect(await lastBody(endpoints.update)).toEqual({
    content: '@吳思穎 今天截止',
    mentions: [{ kind: 'member', id: 'wu' }],
    remove_pics: [],
    remove_files: [2],
  });
});

test('an edit that is refused after its dialog was closed is offered for copying', async () => {
  const { site, copied } = await openChat(CHATS.harbour);
  await button('查看 1 則排程訊息').click();
  await button('編輯').click();
  await page.getByLabelText('訊息內容').fill('讀書會改到週日下午');
  const held = await site.hold(endpoints.update);
  // The request is held and will then be refused, so the dialog can be closed between sending and
  // the answer.
  await site.disturb({ method: 'PATCH', path: endpoints.update.path, answer: { status: 403 }, times: 1 });
  await button('儲存').click();
  await held.arrived();
  await button('取消').click();
  await held.release();
  await expect.element(page.getByText('無法變更這則排程訊息，請稍後再試')).toBeVisible();
  await button('複製內容').click();
  // The words exist nowhere else by now, as the dialog that held them is gone.
  await expect.poll(() => copied).toEqual(['讀書會改到週日下午']);
});

test('a message that was not sent shows the reason, and can be rescheduled or sent at once', async () => {
  const { site, table, seeded, lastBody } = await openChat(CHATS.harbour);
  // Plays the part of the site after a platform has turned the message down.
  await table.patch(seeded.id, { status: 'unsent', unsent_reason: '平台拒絕了。' });
  await expect.element(page.getByTestId('unsent-dot')).toBeVisible();
  await expect.element(row('港邊書店')).toHaveTextContent(`未送出${seeded.content}`);
  await button('查看 1 則排程訊息 · 1 則未送出').click();
  await expect.element(list).toHaveTextContent('未送出：平台拒絕了。');

  await button('改時間').click();
  await expect.element(choice('明天 09:00')).toBeVisible();
  // Escape must close the time menu and leave the list open, and the menu must open again after
  // that.
  await userEvent.keyboard('{Escape}');
  await expect.element(choice('明天 09:00')).not.toBeInTheDocument();
  await button('改時間').click();
  await choice('明天 09:00').click();
  await expect.element(list).not.toHaveTextContent('未送出');
  await expect.element(page.getByText(/^訊息將在 .*09:00 送出$/)).toBeVisible();
  // A new time is sent alone. Text in the same request could overwrite an edit made on another
  // device.
  expect(Object.keys((await lastBody(endpoints.update))!)).toEqual(['send_at']);

  // The list is so long that the next message takes the place of the sent one, under the pointer.
  const later = Array.from({ length: 20 }, (_, at) => ({
    ...seeded,
    id: `later ${at}`,
    send_at: inDays(9 + at),
  }));
  await Promise.all(later.map((message) => table.put(message)));
  await expect.element(list.getByRole('listitem')).toHaveLength(21);
  await button('立即傳送').first().click();
  await expect.element(list.getByRole('listitem')).toHaveLength(20);
  // A second click at the same spot now hits the next message's button. It must not send that
  // message too, which the count of requests at the end confirms.
  await clickAgain();
  await expect.element(messages).toHaveTextContent('讀書會的報名今天中午截止');
  await list.getByRole('button', { name: '刪除' }).last().click();
  await page.getByRole('alertdialog').getByRole('button', { name: '刪除' }).click();
  await expect.poll(() => site.askedFor(endpoints.delete)).toHaveLength(1);
  // Checked after the deletion has reached the site, so a second send request from the extra click
  // would have had time to show up.
  await expect.poll(() => site.askedFor(endpoints.sendNow)).toHaveLength(1);
});

test("a message in a state with a name of the site's own counts as waiting, and can be sent now even if its time has passed", async () => {
  const { table, seeded } = await openChat(CHATS.harbour);
  // A status that the app has no special case for. The message must still be listed and counted.
  await table.patch(seeded.id, { status: 'queued' });
  await button('查看 1 則排程訊息').click();
  await expect.element(list.getByRole('listitem')).toHaveLength(1);
  await expect.element(button('立即傳送')).toBeEnabled();
  // Unlike a scheduled message whose time has passed, this one stays in the list and keeps its
  // actions.
  await table.patch(seeded.id, { send_at: inDays(-1) });
  await expect.element(page.getByTestId('waiting-count')).toHaveAttribute('data-count', '1');
  await expect.element(button('立即傳送')).toBeEnabled();
  // Another status with a name of its own, now with a reason: it is shown like a message that was
  // not sent.
  await table.patch(seeded.id, { status: 'error', unsent_reason: '平台拒絕了。' });
  await expect.element(list).toHaveTextContent('未送出：平台拒絕了。');
  await expect.element(button('立即傳送')).toBeEnabled();
});

test('a deletion asks first, the message of a chat that was left is still listed, and offline there are no actions', async () => {
  const { table, seeded } = await openChat(CHATS.withWu);
  // A message for a chat that is not in the person's list. Its late time is meant to put it last,
  // where the next steps look for it.
  await table.put({ ...seeded, id: 'left', conversation_id: CHATS.chenAndWu, send_at: inDays(9) });
  await button('排程訊息').click();
  await expect.element(list.getByRole('listitem').last()).toHaveTextContent('不在列表中的對話');

  await list.getByRole('button', { name: '刪除' }).last().click();
  const question = page.getByRole('alertdialog', { name: '要刪除這則排程訊息嗎？' });
  await expect.element(question).toBeVisible();
  // The question alone must not delete anything, so both messages are still in the table.
  expect(await table.all()).toHaveLength(2);
  await question.getByRole('button', { name: '刪除' }).click();
  await expect.element(list.getByRole('listitem')).toHaveLength(1);

  // The list is already open when the connection goes, so its rows have to react to the change.
  setOnline(false);
  for (const name of ['編輯', '改時間', '立即傳送', '刪除'])
    await expect.element(button(name)).toBeDisabled();
});

test('until the first sync, the list of scheduled messages is shown as being read and not as empty', async () => {
  const { site } = await openApp({
    app: ConversationApp,
    at: '/conversation',
    seed: ['conversation'],
    // The sync is paused before the app opens. Paused later, it could have brought the messages
    // before the list is looked at.
    prepare: (practiceSite) => practiceSite.sync.pause(),
  });
  await button('排程訊息').click();
  await expect.element(list).toHaveTextContent('讀取中…');
  // The open list must fill itself when the sync arrives, without being closed and opened again.
  await site.sync.resume();
  await expect.element(list.getByRole('listitem')).toBeVisible();
});
