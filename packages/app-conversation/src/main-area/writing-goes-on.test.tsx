/*
 * Checks in a real browser that the focus returns to the send box after other controls of the chat
 * were used. The box is clicked once, at the start; after that the keys go to whatever element has
 * the focus, so a control that keeps it loses the next word.
 */
import { animationsEnded } from '@velmora/test-kit/animations-ended';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { chatScreen, SEEDED_CHATS as CHATS } from '@velmora/test-kit/conversation/conversation-screen';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import ConversationApp from '../conversation-app';

const { box, button, messages } = chatScreen;

test('typing goes on in the send box after a star, a reaction, a search and a closed thread', async () => {
  await openApp({
    app: ConversationApp,
    at: `/conversation/internal/${CHATS.atrium}`,
    seed: ['conversation'],
  });
  await expect.element(messages).toHaveTextContent('平面圖第二版');
  await box.click();
  await userEvent.keyboard('一 ');

  await page.getByRole('main').getByRole('button', { name: '星號' }).click();
  await userEvent.keyboard('二 ');

  await button('新增表情').first().click();
  await page.getByPlaceholder('搜尋表情...').fill('THUMB_UP');
  await page.getByRole('dialog', { name: '新增表情' }).getByRole('button').first().click();
  // The picker must be gone before typing, or the keys could still land in its search field.
  await expect.element(page.getByRole('dialog', { name: '新增表情' })).not.toBeInTheDocument();
  await userEvent.keyboard('三 ');

  await button('搜尋訊息').click();
  await expect.element(page.getByRole('dialog', { name: '搜尋訊息' })).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('dialog', { name: '搜尋訊息' })).not.toBeInTheDocument();
  await userEvent.keyboard('四 ');

  await button('3 則回覆').click();
  await animationsEnded();
  await page.getByRole('region', { name: '回覆串' }).getByRole('button', { name: '關閉' }).click();
  await userEvent.keyboard('五 ');
  // A missing numeral tells which step lost the focus: without 三, it was the reaction picker.
  await expect.element(box).toHaveValue('一 二 三 四 五 ');
});
