import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { SEEDED_CHATS as CHATS } from '../practice-site/src/features/conversation/seed/seeded-chats';
import { startPracticeSite, type PracticeSite } from '../practice-site/src/practice-site';
import { PATIENCE_MS, runProgram, type RunningProgram } from './program/running-program';

let site: PracticeSite;
const programs: RunningProgram[] = [];
let lin: Chat;
let chen: Chat;

type Chat = ReturnType<typeof chatOn>;

function chatOn(page: Page) {
  const messages = page.getByTestId('message-list-scroll');
  const row = (title: string) =>
    page
      .getByRole('list', { name: '對話列表' })
      .getByRole('button')
      .filter({ has: page.getByText(title, { exact: true }) });
  return {
    page,
    row,
    unread: (title: string) => row(title).getByText('則未讀').locator('..'),
    message: (words: string) => messages.locator('[data-message-id]', { hasText: words }),
    thread: page.getByRole('region', { name: '回覆串' }),
    box: page.getByPlaceholder('輸入訊息...').first(),
    button: (name: string) => page.getByRole('button', { name, exact: true }),
  };
}

async function openChatAs(personId: string): Promise<Chat> {
  // Offline, the report that a conversation was read cannot be sent.
  const program = await runProgram({
    siteAddress: site.address,
    expects: /ERR_INTERNET_DISCONNECTED|Error marking as read/,
  });
  programs.push(program);
  await program.signIn(personId);
  await program.firstPage.getByRole('link', { name: '對話', exact: true }).click();
  return chatOn(program.firstPage);
}

/** Older messages and reactions may still be arriving, and move the message from under the pointer. */
function pressInToolbar(message: Locator, name: string) {
  const press = async () => {
    await message.hover();
    await message.getByRole('button', { name }).click({ timeout: 5000 });
  };
  return vi.waitFor(press, { timeout: PATIENCE_MS });
}

beforeAll(async () => {
  site = await startPracticeSite({ seeds: ['conversation'] });
  [lin, chen] = await Promise.all([openChatAs('lin'), openChatAs('chen')]);
});
afterAll(async () => {
  await Promise.all(programs.map((program) => program.remove()));
  await site.close();
});

// This test is not repeated after a failure, because the messages and unread counts of the first attempt would still be
// there.
test(
  'a message, a mention, a reaction and a reply are each shown to the other person, and the unread counts follow',
  { retry: 0 },
  async () => {
    await lin.row('陳柏翰').click();
    await lin.box.fill('午餐十二點半見');
    await lin.box.press('Enter');
    await chen.unread('林怡君').filter({ hasText: '1 則未讀' }).waitFor();
    await chen.row('林怡君').click();
    await chen.message('午餐十二點半見').waitFor();
    await chen.unread('林怡君').waitFor({ state: 'detached' });

    await lin.unread('中庭改造').filter({ hasText: '2 則未讀' }).waitFor();
    await chen.row('中庭改造').click();
    await chen.message('植栽週五').waitFor();
    await chen.box.pressSequentially('@');
    await chen.page.getByRole('option', { name: '林怡君' }).click();
    await chen.page.keyboard.insertText('合約今天能簽嗎？');
    await chen.box.press('Enter');
    await lin.unread('中庭改造').filter({ hasText: '3 則未讀' }).waitFor();
    await lin.row('中庭改造').click();
    const asked = lin.message('合約今天能簽嗎？');
    expect(await asked.locator('.mention').textContent()).toBe('@林怡君');
    await lin.unread('中庭改造').waitFor({ state: 'detached' });

    await pressInToolbar(asked, '新增表情');
    await lin.button('讚').first().click();
    await chen.message('合約今天能簽嗎？').getByRole('button', { name: '讚 1' }).waitFor();

    await pressInToolbar(asked, '回覆串');
    await lin.thread.getByPlaceholder('輸入訊息...').fill('下午三點簽');
    await lin.page.keyboard.press('Enter');
    await chen.message('合約今天能簽嗎？').getByRole('button', { name: '1 則回覆' }).click();
    await chen.thread.getByText('下午三點簽').waitFor();
    await chen.thread.getByPlaceholder('輸入訊息...').fill('我帶印章');
    await chen.page.keyboard.press('Enter');
    await lin.thread.getByText('我帶印章').waitFor();
  },
);

test('a message that is scheduled for nine in New York is saved for nine there, and reaches the other person when it is due', async () => {
  expect(await lin.page.evaluate(() => Intl.DateTimeFormat().resolvedOptions().timeZone)).toBe(
    'America/New_York',
  );
  await lin.row('陳柏翰').click();
  await lin.thread.waitFor({ state: 'detached' });
  await lin.box.fill('早安，記得帶樣品');
  await lin.button('排程傳送').click();
  await lin.page.getByRole('button', { name: '明天 09:00' }).click();
  await lin.page.getByText(/^訊息將在 .*09:00 送出$/).waitFor();

  const [saved] = site.tables.chat_scheduled_messages.where({ conversation_id: CHATS.withChen });
  expect(new Date(saved!.send_at!).toLocaleTimeString('en-GB', { timeZone: 'America/New_York' })).toBe(
    '09:00:00',
  );
  // Sent messages show the time in Taipei, and the seed wrote this one at 09:12 there.
  expect(await lin.message('週四和管委會的會議').textContent()).toContain('09:12');
  await lin.button('查看 1 則排程訊息').click();
  await lin.page
    .getByRole('dialog')
    .getByText(/09:00$/)
    .waitFor();

  site.tables.chat_scheduled_messages.patch(saved!.id, { send_at: site.ago(0) });
  await chen.row('林怡君').filter({ hasText: '早安，記得帶樣品' }).waitFor();
  await lin.page.getByText('沒有排程訊息').waitFor();
  await lin.page.keyboard.press('Escape');
});

test('offline, the conversations can be read, and the send box keeps its text until it can be sent', async () => {
  const { page, row, box, button, message } = lin;
  await row('中庭改造').click();
  await box.fill('等網路回來再送');
  await page.context().setOffline(true);

  const send = button('目前離線,無法送出訊息');
  await send.locator('..').hover();
  await page.getByRole('tooltip').getByText('目前離線').waitFor();
  expect(await send.isDisabled()).toBe(true);
  await row('陳柏翰').click();
  await message('中午要不要一起吃飯').waitFor();
  await row('中庭改造').click();
  await message('植栽週五').waitFor();
  expect(await box.inputValue()).toBe('等網路回來再送');

  await page.context().setOffline(false);
  await button('送出').click();
  await chen.row('中庭改造').filter({ hasText: '等網路回來再送' }).waitFor();
});
