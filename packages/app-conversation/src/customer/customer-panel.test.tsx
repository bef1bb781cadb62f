/*
 * Browser tests that open the conversation app at a customer's address and work the panel beside
 * the messages through its checkboxes and buttons. Held requests and a held sync freeze the moment
 * between a click and its answer, so that a test can look at what the panel shows meanwhile. A
 * refusal is made by answering the managers' path of one conversation with status 500.
 */
import { customerEndpoints as endpoints } from '@velmora/core/conversation/requests/conversation-endpoints';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { chatScreen, SEEDED_CHATS as CHATS } from '@velmora/test-kit/conversation/conversation-screen';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import ConversationApp from '../conversation-app';

const { row, button } = chatScreen;
/**
 * A locator searches the page anew at each use, so this one still works after the panel was closed
 * and opened again.
 */
const panel = page.getByRole('region', { name: '客戶資訊' });
const manager = (name: string) => panel.getByRole('checkbox', { name });
const openCustomer = (id: string) =>
  openApp({ app: ConversationApp, at: `/conversation/external/${id}`, seed: ['conversation'] });

test('a change of the managers is saved at once, is kept when an older row arrives, and is undone if the site refuses it', async () => {
  const { site, store, expectError } = await openCustomer(CHATS.facebook);
  await expect.element(panel).toHaveTextContent(/Kevin Tsai.*港邊書店粉絲專頁.*負責人未指派/);
  await expect.element(manager('吳思穎')).toBeVisible();
  await expectAccessible();

  // While the sync is held, no synced row can confirm the change, so the checked box below shows
  // the app's own state.
  await site.sync.hold();
  const held = await site.hold(endpoints.updateManagers);
  await manager('吳思穎').click();
  await expect.element(manager('吳思穎')).toBeChecked();
  // The other boxes wait for the answer, so a second change cannot start from a list that is still
  // being saved.
  await expect.element(manager('林怡君')).toBeDisabled();
  await held.release();
  await expect.element(manager('林怡君')).toBeEnabled();

  // The list is read again while it still contains the row without managers.
  await store
    .powerSync()!
    .execute(
      "UPDATE ps_data__chat_conversations SET data = json_set(data, '$.title', '改了名字') WHERE id = ?",
      [CHATS.line],
    );
  // The new title proves that the list was read again. Only after that does the next click show
  // whether the first change was kept.
  await expect.element(row('改了名字')).toBeVisible();
  await manager('林怡君').click();
  // The first click sent a request too, so the newest one is taken. It must hold 'wu' from the
  // first click and 'lin' from this one. Had the older row won, 'lin' would be alone.
  await expect
    .poll(async () => (await site.askedFor(endpoints.updateManagers)).at(-1)?.body)
    .toEqual({ user_ids: ['wu', 'lin'] });
  await site.sync.release();

  await site.disturb({
    path: `/api/message/conversations/${CHATS.facebook}/managers`,
    answer: { status: 500 },
  });
  // This click unchecks 吳思穎. The refusal must check the box again and bring the count from 1 back
  // to 2.
  await manager('吳思穎').click();
  await expectError('Error updating conversation managers:');
  await expect.element(manager('吳思穎')).toBeChecked();
  await expect.element(panel).toHaveTextContent('已選 2 位');
});

test.each([
  ['another customer was opened', () => row('Kevin Tsai').click()],
  ['the panel was closed', () => panel.getByRole('button', { name: '關閉' }).click()],
])('a change of the managers that is refused after %s is reported with its customer', async (_, leave) => {
  const { site, screen, expectError } = await openCustomer(CHATS.line);
  await site.disturb({
    path: `/api/message/conversations/${CHATS.line}/managers`,
    answer: { status: 500 },
  });
  const held = await site.hold(endpoints.updateManagers);
  await manager('吳思穎').click();
  // The request must have reached the site before the panel is left, or the case would not test a
  // late refusal.
  await held.arrived();
  await leave();
  // The picture's alt text is the customer's name, so this one check fits both cases: another
  // customer is shown, or no panel at all.
  await expect.element(panel.getByAltText('許小芸')).not.toBeInTheDocument();
  await held.release();
  await expect.element(screen.getByText('「許小芸的負責人」：儲存失敗')).toBeVisible();
  await expectError('Error updating conversation managers:');
});

test("a private channel's customer has no managers, and a refresh says why there is no name", async () => {
  const { site } = await openCustomer(CHATS.instagram);
  await button('更新資訊').click();
  await expect
    .element(panel.getByRole('alert'))
    .toHaveTextContent('平台不讓這個 app 讀取客戶名稱。（平台訊息：User profile access is not granted.）');
  await expect.element(panel).not.toHaveTextContent('負責人');

  // The name is now readable, so the second refresh must both show it and remove the alert of the
  // first.
  await site.tables.platformProfiles.patch(CHATS.instagram, { name: '周小姐' });
  await button('更新資訊').click();
  await expect.element(panel).toHaveTextContent('周小姐');
  expect(panel.getByRole('alert').query()).toBeNull();

  await row('許小芸').click();
  await expect.element(panel.getByAltText('許小芸')).toBeVisible();
  await expect.element(manager('林怡君')).toBeChecked();
  await panel.getByRole('button', { name: '關閉' }).click();
  await expect.element(panel).not.toBeInTheDocument();
  await button('客戶資訊').click();
  await expect.element(panel).toBeVisible();
});
