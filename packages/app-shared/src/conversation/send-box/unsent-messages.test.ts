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
