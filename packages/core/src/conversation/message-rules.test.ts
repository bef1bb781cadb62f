/*
 * Checks the rules that decide how a single message is shown and handled: the sender's name,
 * preview, old attachment addresses, sending state, repeated turns and alerts. The cases build on
 * the defaults of `messageWith` and `conversationWith` and set only the fields that matter. A
 * change to those defaults can therefore alter what a case proves.
 */
import { conversationWith, messageWith } from '@velmora/test-kit/chat-records';
import { expect, test } from 'vitest';
import {
  isExternalReplySending,
  isLineQueuedReply,
  lineQueuedFlushAtMs,
  queuedSecondsLeft,
} from './external-reply';
import { deletedByRepeatingTurn } from './last-turn';
import type { Message } from './message';
import { contentIsAttachmentAddress, sentAssetAttachment } from './message-attachments';
import { previewFromMessage } from './message-preview';
import { getInitials, getSenderName } from './message-sender';
import { newChatMessageHandling } from './new-message-handling';
import { scheduledReplyOf } from './scheduled-reply';

const picture = sentAssetAttachment(
  { id: 'a', name: 'a.png', url: '/a', isImage: true, mimeType: '', size: 1 },
  -1,
);
const line = conversationWith({ type: 'external', external_platform: 'line' });

// Cases two and three differ only in `isDraftAIConversation`: the selected agent names the sender
// only in a draft. An agent id that is not in the list gives 'AI Agent', while no agent at all
// gives 'AI 助理'. The last two show that the customer's own name wins over the platform's label.
test.each<[Partial<Message>, object, string]>([
  [{ sender_type: null }, { activeConversation: conversationWith({ custom_agent_id: 'a1' }) }, '會計'],
  [{ sender_type: 'ai' }, { isDraftAIConversation: true, selectedAgent: 'a1' }, '會計'],
  [{ sender_type: 'ai' }, { selectedAgent: 'a1' }, 'AI 助理'],
  [{ sender_type: 'ai' }, { activeConversation: conversationWith({ custom_agent_id: 'gone' }) }, 'AI Agent'],
  [{ sender_type: 'something new' }, {}, '系統'],
  [{}, {}, '未知'],
  [{ sender_type: 'workflow', sender: { id: 'w', type: 'workflow', name: '週報' } }, {}, '週報'],
  [{ sender_type: 'line' }, { activeConversation: line }, 'LINE 客戶'],
  [
    { sender_type: 'line' },
    { activeConversation: { ...line, metadata: { external_user: { name: '小芸' } } } },
    '小芸',
  ],
])('the name of the sender of %j', (fields, context, name) => {
  const agents = [{ id: 'a1', name: '會計' }];
  expect(getSenderName(messageWith(fields), { isDraftAIConversation: false, agents, ...context })).toBe(name);
});

// The limit is 4, and the dots come on top of it. 👍 takes two UTF-16 units, so after three
// characters it would reach 5 and is dropped whole. The family emoji is likewise never split.
// Attachments are counted as entries, so the same picture twice counts as 2.
test.each<[Partial<Message>, string]>([
  [{ content: '  hi  ' }, 'hi'],
  [{ content: '0123456789' }, '0123...'],
  [{ content: '好的喔👍謝謝' }, '好的喔...'],
  [{ content: '好👨‍👩‍👧' }, '好...'],
  [{ pics: [picture], files: [picture, picture] }, '傳送了 1 張圖片和 2 個附件'],
  [{ files: [picture] }, '傳送了 1 個附件'],
  [{ content: '  ' }, '尚無訊息'],
])('the preview of %j is %s', (fields, preview) => {
  expect(previewFromMessage(messageWith(fields), 4)).toBe(preview);
});

test('initials are never half a character', () => {
  // 🌸 is two UTF-16 units, so taking the first unit would leave half of it. Of three words only
  // the first two count, and a blank name gives '?'.
  expect(['ada b lin', '王小明', '🌸花', ' '].map(getInitials)).toEqual(['AB', '王', '🌸', '?']);
});

test('only an image or file message without attachments has an address as its content', () => {
  const url = 'https://files.example/a.png';
  const messages: Partial<Message>[] = [
    { type: 'image', content: url },
    { type: 'image', content: url, pics: [picture] },
    { type: 'file', content: 'javascript:alert(1)' },
    { type: 'text', content: url },
  ];
  // Only the first passes. The second already has an attachment, the third starts with neither
  // http(s):// nor a slash, and the fourth is of type text.
  expect(messages.map((fields) => contentIsAttachmentAddress(messageWith(fields)))).toEqual([
    true,
    false,
    false,
    false,
  ]);
});

test('the mark of a Scheduled Reply needs three texts, and other fields are dropped', () => {
  const mark = { workflow_id: 'w', name: '週報', request: '整理' };
  expect(scheduledReplyOf({ metadata: { scheduled_work: { ...mark, more: 1 } } })).toEqual(mark);
  expect(scheduledReplyOf({ metadata: { scheduled_work: { ...mark, request: 1 } } })).toBeNull();
});

test('a batch for LINE is sent a minute after its last reply, and the countdown never shows more than a minute', () => {
  // `at` is unknown so that a time can also be passed as text, which the code must ignore.
  const reply = (status: string, at: unknown) =>
    messageWith({ metadata: { external_send_status: status, external_queued_at: at } });
  const replies = [
    reply('queued', 5_000_000),
    reply('queued', 2_000_000),
    reply('queued', '9000000'),
    reply('sent', 8e6),
  ];
  const facebook = { ...line, external_platform: 'facebook' } as const;
  // Only numeric times of queued replies count, so the latest is 5,000,000 microseconds. That is
  // 5,000 ms, and 60,000 ms of waiting make 65,000.
  expect(lineQueuedFlushAtMs(replies, line)).toBe(65_000);
  // The slice holds only the textual time and the sent reply, so no batch is waiting.
  expect([lineQueuedFlushAtMs(replies, facebook), lineQueuedFlushAtMs(replies.slice(2), line)]).toEqual([
    null,
    null,
  ]);
  // 1.5 seconds are rounded up to 2, a time already past gives 0, and 75 seconds are capped at 60.
  expect([63_500, 70_000, -10_000].map((now) => queuedSecondsLeft(65_000, now, 60))).toEqual([2, 0, 60]);

  expect([isLineQueuedReply(replies[0]!, line), isLineQueuedReply(replies[3]!, line)]).toEqual([true, false]);
  // Facebook has no queue, so the optimistic flag alone makes this reply count as sending. In the
  // next check the same flag is not enough, because the chat is not external.
  expect(isExternalReplySending(messageWith(), facebook, true)).toBe(true);
  expect(isExternalReplySending(messageWith(), conversationWith(), true)).toBe(false);
});

test('repeating a turn deletes what follows the prompt, and an edit deletes the prompt too', () => {
  const reply = (id: string) => messageWith({ id, sender_type: 'ai' });
  const messages = [
    messageWith({ id: 'q1' }),
    reply('a1'),
    messageWith({ id: 'q2' }),
    reply('a2'),
    reply('a3'),
  ];
  // The search runs backwards from 'a3' to its prompt 'q2', so the earlier reply 'a2' is deleted
  // as well.
  expect(deletedByRepeatingTurn(messages, 'a3')).toEqual(['a2', 'a3']);
  expect(deletedByRepeatingTurn(messages, 'q2', true)).toEqual(['q2', 'a2', 'a3']);
  // An unknown id deletes nothing, even when the prompt is to be included.
  expect(deletedByRepeatingTurn(messages, 'gone', true)).toEqual([]);
});

// Reading and alerting are decided separately: a reply in a closed thread of the open chat is
// marked as read and still causes an alert.
test.each([
  ['on screen', {}, {}, { markRead: true, alert: false }],
  ['of another chat', { conversation_id: 'c2' }, {}, { markRead: false, alert: true }],
  ['behind a hidden window', {}, { screenVisible: false }, { markRead: false, alert: true }],
  ['in a closed thread', { parent_id: 'p' }, {}, { markRead: true, alert: true }],
  ['in the open thread', { parent_id: 'p' }, { openThreadParentId: 'p' }, { markRead: true, alert: false }],
])('whether a new message %s is marked as read and causes an alert', (_, fields, screen, handling) => {
  // `screen` is spread last, so a case can override the visible window and open chat set here.
  expect(
    newChatMessageHandling(messageWith(fields), { screenVisible: true, openConversationId: 'c1', ...screen }),
  ).toEqual(handling);
});
