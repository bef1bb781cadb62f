import { expect } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openApp, type OpenAppOptions } from '../apps/open-app';

/** `openApp` for an app that shows the AI chat, with the actions that most of its tests need. */
export async function openAiChat(options: OpenAppOptions) {
  const opened = await openApp({ at: '/ai-agent/conversation', ...options });
  const box = page.getByRole('textbox', { name: '輸入訊息' });
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });

  return {
    ...opened,
    box,
    button,
    messageList: page.getByTestId('message-list-scroll'),
    /** The messages on screen that hold these words. */
    messagesWith: (words: string) =>
      [...document.querySelectorAll('[data-message-id]')].filter((row) => row.textContent.includes(words)),

    async send(words: string) {
      await box.fill(words);
      await expect.element(button('送出')).toBeEnabled();
      await userEvent.keyboard('{Enter}');
    },

    /** Opens the send box's 設定 menu, and the list of one of its rows. */
    async openSetting(row: '環境' | '模型' | '思考層級') {
      const settings = button(/^設定：/);
      await expect.element(settings).toBeVisible();
      if ((await settings.findElement()).ariaExpanded !== 'true') await settings.click();
      await button(new RegExp(`^${row}：`)).click();
    },
  };
}
