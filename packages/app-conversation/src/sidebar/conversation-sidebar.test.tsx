/*
 * Runs the conversation app in a browser against a seeded practice site and checks the sidebar:
 * its order, unread counts, filters, replaced pictures and narrow layout. Each test opens an
 * address and waits for the connection, then acts as the person by pointer and keyboard, or
 * changes the site's data and waits for the sidebar to follow. The expected titles and counts come
 * from the seed, so a change there must be matched here.
 */
import { customerEndpoints } from '@velmora/core/conversation/requests/conversation-endpoints';
import { openApp, type OpenAppOptions } from '@velmora/test-kit/apps/open-app';
import {
  chatScreen,
  colleagueWrites,
  SEEDED_CHATS as CHATS,
} from '@velmora/test-kit/conversation/conversation-screen';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import ConversationApp from '../conversation-app';

const { rows, row, tab, button } = chatScreen;

/**
 * `prepare` is passed on so that a test can arrange an answer of the site before the app first
 * asks for it.
 */
async function openAt(at: string, options: Pick<OpenAppOptions, 'prepare'> = {}) {
  const app = await openApp({ app: ConversationApp, at, seed: ['conversation'], ...options });
  await app.connect();
  return app;
}

/**
 * Compares the complete list in order, so a missing, extra or misplaced row fails. It polls
 * because rows move some time after a message is written. The title is found by the `truncate`
 * class of the row, which keeps the time and the preview out of the comparison.
 */
async function expectRows(...titles: string[]) {
  const shown = () => rows.elements().map((one) => one.querySelector('.truncate')?.textContent);
  await expect.poll(shown).toEqual(titles);
}

/**
 * `menu` is the current name of the button, which changes with the choice: after 林怡君 is picked,
 * 負責人：全部 has become 負責人：林怡君.
 */
async function pick(menu: string, choice: string) {
  await button(menu).click();
  await page.getByRole('menuitemradio', { name: choice }).click();
}

test('a new message moves its row up below the starred ones, and is counted until it is read', async () => {
  const { site } = await openAt('/conversation/internal');
  await expectRows('中庭改造', '陳柏翰', '吳思穎', '港邊書店', '黃雅婷');
  await expect.element(tab('內部')).toHaveTextContent('3');
  await expectAccessible();

  // The element itself is kept, so the later check proves that the same element has moved with its
  // focus, and not that a new one has taken its place.
  const rising = await row('黃雅婷').findElement();
  rising.focus();
  // This goes to an archived chat and is written first. The tab must then rise from 3 to 4, not to
  // 5, and the archived list at the end shows where the other message is counted.
  await colleagueWrites(site, CHATS.withChang, '封存的不算', { senderId: 'chang' });
  await colleagueWrites(site, CHATS.withHuang, '圖交了', { senderId: 'huang' });
  await expectRows('中庭改造', '黃雅婷', '陳柏翰', '吳思穎', '港邊書店');
  expect(document.activeElement).toBe(rising);
  // The text runs together from three parts: the preview, the badge with 1, and the words for
  // screen readers.
  await expect.element(row('黃雅婷')).toHaveTextContent('圖交了1 則未讀');
  await expect.element(tab('內部')).toHaveTextContent('4');

  await row('黃雅婷').click();
  await expect.element(row('黃雅婷')).toHaveAttribute('aria-current', 'true');
  await expect.element(tab('內部')).toHaveTextContent('3');
  await pick('篩選', '已封存');
  await expect.element(row('張家豪')).toHaveTextContent('1 則未讀');
});

test('the chat under the pointer stays there while messages arrive, until the pointer has left the list', async () => {
  const { site } = await openAt('/conversation/internal');
  await expectRows('中庭改造', '陳柏翰', '吳思穎', '港邊書店', '黃雅婷');
  await row('陳柏翰').hover();
  await colleagueWrites(site, CHATS.withHuang, '圖交了', { senderId: 'huang' });
  // The other chats take their new order around it.
  await expectRows('中庭改造', '陳柏翰', '黃雅婷', '吳思穎', '港邊書店');
  // The order alone would not show that the row is still under the pointer.
  expect((await row('陳柏翰').findElement()).matches(':hover')).toBe(true);
  // A tab lies outside the list, so moving there releases the held order and 黃雅婷 rises to second
  // place.
  await tab('客戶').hover();
  await expectRows('中庭改造', '黃雅婷', '陳柏翰', '吳思穎', '港邊書店');
});

test('the filters are kept during the visit, and the managers are read once', async () => {
  const { site } = await openAt('/conversation/external');
  await expectRows('許小芸', 'Kevin Tsai', 'INSTAGRAM 客戶');
  await expectAccessible();
  await pick('負責人：全部', '林怡君');
  await expectRows('許小芸');
  await pick('負責人：林怡君', '未指派');
  await tab('內部').click();
  await expect.element(row('陳柏翰')).toBeVisible();
  await tab('客戶').click();
  await expectRows('Kevin Tsai', 'INSTAGRAM 客戶');
  // The customer tab has been shown twice by now, yet one request is expected.
  await expect.poll(() => site.askedFor(customerEndpoints.managerUsers)).toHaveLength(1);

  // Even blank text counts as a search: the empty list reports no match until the text is cleared,
  // and then says that there are no conversations yet.
  await page.getByPlaceholder('搜尋對話...').fill('  ');
  await pick('篩選', '已封存');
  await expect.element(page.getByText('沒有符合條件的對話')).toBeVisible();
  await button('清除搜尋').click();
  await expect.element(page.getByText('尚無對話，點擊下方按鈕開始新對話')).toBeVisible();
});

test('if the managers cannot be read, their filter says so and reads them again', async () => {
  const { site, expectError } = await openAt('/conversation/external', {
    // Just one request fails, so the retry below can succeed.
    prepare: (practiceSite) =>
      practiceSite.disturb({ path: customerEndpoints.managerUsers.path, answer: { status: 500 }, times: 1 }),
  });
  await expectError('Error fetching manager users:');
  await button('負責人：全部').click();
  const choice = (name: string) => page.getByRole('menuitem', { name });
  await expect.element(choice('讀不到可選的使用者，請再試一次。')).toBeVisible();
  // Holding the answer keeps 讀取中… on screen long enough to be checked. The hold must be in place
  // before the retry is pressed.
  const held = await site.hold(customerEndpoints.managerUsers);
  // Names match by substring, so 再試一次 also finds the error line, which contains those words. The
  // retry item is the last of the two.
  await choice('再試一次').last().click();
  await expect.element(choice('讀取中…')).toBeVisible();
  await held.release();
  await expect.element(page.getByRole('menuitemradio', { name: '林怡君' })).toBeVisible();
});

test("a customer's picture that does not load is replaced by the platform's icon", async () => {
  const { site } = await openAt('/conversation/external');
  await expect.element(row('許小芸').getByAltText('許小芸')).toBeInTheDocument();
  // The address holds no picture that a browser can show, so loading fails without a request to
  // the network.
  const metadata = JSON.stringify({ external_user: { avatar_url: 'data:image/png;base64,AAAA' } });
  await site.tables.chat_conversations.patch(CHATS.line, { metadata });
  await expect.poll(() => row('許小芸').element().querySelectorAll('[data-icon=line]').length).toBe(2);
});

test('in a narrow window the sidebar is a drawer, which closes with Escape and when a row is pressed, but not when a tab is', async () => {
  await page.viewport(600, 700);
  // The size of the page outlasts the test, so it is put back for the next one.
  onTestFinished(() => page.viewport(1280, 800));
  await openAt('/conversation/internal');
  const backdrop = page.getByTestId('sidebar-backdrop');
  await button('開啟對話列表').click();
  await expect.element(backdrop).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(backdrop).not.toBeInTheDocument();

  await button('開啟對話列表').click();
  // The row on the next line can be pressed only if the drawer has stayed open after this.
  await tab('客戶').click();
  await row('Kevin Tsai').click();
  await expect.element(backdrop).not.toBeInTheDocument();
  await expect.poll(() => location.pathname).toContain(CHATS.facebook);
});
