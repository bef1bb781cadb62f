import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { expect, test } from 'vitest';
import { createUnsentMessages } from './unsent-messages';

test('the window asks before it closes while a failed message waits for its send box', () => {
  const unsent = createUnsentMessages();
  const inBox: string[] = [];
  const asksBeforeClosing = () => pageUnsavedWork.isLostBy('close');
  expect(unsent.handBack('chat', { words: '明天見', items: [], reason: '' })).toBe(false);
  expect(asksBeforeClosing()).toBe(true);
  unsent.receive('chat', {
    putBack: ({ words }) => inBox.push(words),
    takeOut() {},
    isBusy: () => false,
  });
  expect([inBox, asksBeforeClosing()]).toEqual([['明天見'], false]);
});

test('a conversation is only marked as 未送出 if the site has certainly not saved a message', () => {
  const unsent = createUnsentMessages();
  const failed = { words: '在嗎', items: [], reason: '', conversationId: 'chat' };
  const mark = () => unsent.marks.getState().get('chat')?.label;
  unsent.handBack('box', { ...failed, unsure: { content: '在嗎', clientId: 'same' } });
  expect(mark()).toBe('可能已送出');
  unsent.handBack('thread', failed);
  expect(mark()).toBe('未送出');
  unsent.drop('thread');
  expect(mark()).toBe('可能已送出');
  unsent.drop('box');
  expect(mark()).toBeUndefined();
});
