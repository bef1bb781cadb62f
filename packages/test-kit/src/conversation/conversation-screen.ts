import { USER_PARTICIPANT_TYPE } from '@velmora/core/conversation/sender-types';
import { onTestFinished } from 'vitest';
import { page } from 'vitest/browser';
import type {} from '../../../../practice-site/src/features/conversation/chat-service';
import type { NewMessage } from '../../../../practice-site/src/features/conversation/save-message';
import type { RemoteSite } from '../site/remote-site';

export { SEEDED_CHATS } from '../../../../practice-site/src/features/conversation/seed/seeded-chats';

/** The parts of the conversation app that most of its tests look at. */
export const chatScreen = {
  rows: page.getByRole('list', { name: '對話列表' }).getByRole('button'),
  row: (title: string) => chatScreen.rows.filter({ has: page.getByText(title, { exact: true }) }),
  tab: (name: '內部' | '客戶') => page.getByRole('tab', { name }),
  title: page.getByRole('main').getByRole('heading', { level: 2 }).first(),
  messages: page.getByTestId('message-list-scroll'),
  box: page.getByPlaceholder('輸入訊息...').first(),
  button: (name: string) => page.getByRole('button', { name, exact: true }),
};

/** Posts a message of 陳柏翰, unless `more` names another sender. */
export function colleagueWrites(
  site: RemoteSite,
  conversationId: string,
  content: string,
  more: Partial<NewMessage> = {},
) {
  return site.services.chat.post({
    conversationId,
    content,
    senderType: USER_PARTICIPANT_TYPE,
    senderId: 'chen',
    ...more,
  });
}

/** Tells the page that its window was minimised, or is on screen again. */
export function setPageHidden(hidden: boolean): void {
  const state = { hidden, visibilityState: hidden ? 'hidden' : 'visible' };
  for (const [name, value] of Object.entries(state)) {
    Object.defineProperty(document, name, { value, configurable: true });
    onTestFinished(() => void Reflect.deleteProperty(document, name));
  }
  document.dispatchEvent(new Event('visibilitychange'));
}
