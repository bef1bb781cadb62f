import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { expect, test } from 'vitest';
import { createUnsentMessages, unsentMarkOf, type UnsentMessage } from './unsent-messages';

const unsentOf = (content: string, more: Partial<UnsentMessage> = {}): UnsentMessage => ({
  place: 'chat',
  conversationId: 'chat',
  message: { content },
  reason: '',
  sentAt: '2026-01-01T00:00:00Z',
  ...more,
});

test('a sign-out asks first while a message is unsent', () => {
  const { add, remove } = createUnsentMessages().getState();
  const unsent = unsentOf('明天見');
  const asksFirst = () => pageUnsavedWork.isLostBy('sign-out');
  add(unsent);
  expect(asksFirst()).toBe(true);
  remove(unsent);
  expect(asksFirst()).toBe(false);
});

test('a conversation is only marked as 未送出 if the site has certainly not saved a message', () => {
  const store = createUnsentMessages();
  const { add, remove } = store.getState();
  const mark = () => unsentMarkOf(store.getState(), 'chat');
  const unsure = unsentOf('在嗎', { message: { content: '在嗎', clientId: 'same' } });
  const inThread = unsentOf('好', { place: 'thread' });
  add(inThread);
  add(unsure);
  expect(mark()).toEqual({ label: '未送出', words: '好' });
  remove(inThread);
  expect(mark()).toEqual({ label: '可能已送出', words: '在嗎' });
  remove(unsure);
  expect(mark()).toBeUndefined();
});

test('a first message that fails after its chat was created is in that chat', () => {
  const store = createUnsentMessages();
  const { add, move } = store.getState();
  add(unsentOf('一', { place: 'new', conversationId: null }));
  move('new', { place: 'c1', conversationId: 'c1' });
  add(unsentOf('二', { place: 'new', conversationId: null }));
  expect(store.getState().messages).toMatchObject([
    { place: 'c1', conversationId: 'c1' },
    { place: 'c1', conversationId: 'c1' },
  ]);
});
