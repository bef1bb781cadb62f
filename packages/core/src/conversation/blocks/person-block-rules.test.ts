/*
 * Checks which messages can be reported, and what a block hides in a chat and in the list. The
 * cases start from the test kit's default records and change only the fields that matter.
 */
import { conversationWith, messageWith } from '@velmora/test-kit/chat-records';
import { expect, test } from 'vitest';
import { optimisticMessageId } from '../optimistic-message';
import { USER_PARTICIPANT_TYPE } from '../sender-types';
import { isHiddenByBlock, isReportableMessage, previewOf } from './person-block-rules';

test('only a saved message of another member in an internal chat can be reported', () => {
  // Each entry breaks one condition: the person's own message, no sender, a workflow, a message
  // still being typed, and one not yet saved. A single one must be enough to refuse the report.
  const others = [
    { sender_id: 'lin' },
    { sender_id: null },
    { sender_type: 'workflow' },
    { isTyping: true },
    { id: optimisticMessageId(() => 'x') },
  ];
  expect(isReportableMessage(messageWith(), conversationWith(), 'lin')).toBe(true);
  expect(isReportableMessage(messageWith(), conversationWith({ type: 'external' }), 'lin')).toBe(false);
  expect(
    others.filter((fields) => isReportableMessage(messageWith(fields), conversationWith(), 'lin')),
  ).toEqual([]);
});

test("a block hides a member's messages and previews, but not a message that was revealed", () => {
  const blocked = new Set(['chen']);
  // m1 has the same blocked sender as m2 but was revealed. m3 comes from a workflow, which a block
  // on a member does not touch.
  const hidden = [{ id: 'm2' }, { id: 'm1' }, { id: 'm3', sender_type: 'workflow' }].map((fields) =>
    isHiddenByBlock(messageWith(fields), blocked, new Set(['m1'])),
  );
  expect(hidden).toEqual([true, false, false]);

  const oldRow = conversationWith({ last_message_preview: '早安' });
  const row = { ...oldRow, last_message_sender_type: USER_PARTICIPANT_TYPE, last_message_sender_id: 'chen' };
  expect([previewOf(row, blocked, 20), previewOf(oldRow, blocked, 20)]).toEqual([
    '已封鎖的成員傳送的訊息',
    '早安',
  ]);
});
