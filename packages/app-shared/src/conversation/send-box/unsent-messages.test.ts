/*
 * Checks that an unsent message counts as work lost by a sign-out until it is removed, and that a
 * move also applies to messages added later.
 */
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { expect, test } from 'vitest';
import { createUnsentMessages, type UnsentMessage } from './unsent-messages';

const unsentOf = (content: string, place = 'chat'): UnsentMessage => ({
  place,
  message: { content },
  reason: '訊息未送出，請再試一次',
  sentAt: '2026-01-01T00:00:00Z',
});

test('a sign-out asks first while a message is unsent', () => {
  const { add, remove } = createUnsentMessages().getState();
  const unsent = unsentOf('明天見');
  const asksFirst = () => pageUnsavedWork.isLostBy('sign-out');
  add(unsent);
  expect(asksFirst()).toBe(true);
  // The store keeps a copy of the entry and finds it by its `message` object, so an equal but new
  // message would not be removed.
  remove(unsent);
  expect(asksFirst()).toBe(false);
});

test('a first message that fails after its send box was taken over is shown with the other one', () => {
  const store = createUnsentMessages();
  const { add, move } = store.getState();
  add(unsentOf('一', 'new'));
  // The store remembers this move, so the second message, still added under `new`, lands in
  // `next`.
  move('new', 'next');
  add(unsentOf('二', 'new'));
  expect(store.getState().messages).toMatchObject([{ place: 'next' }, { place: 'next' }]);
});
