/*
 * Checks the rules that decide what an AI conversation shows: its place in the list, search
 * results, the line about its source, and which messages can be repeated, edited or answered. The
 * rules are called directly with records from the test kit, so no site or sync takes part. The
 * constants below are shared by the tests and are never changed.
 */
import { aiConversation, aiPrompt, aiReply } from '@velmora/test-kit/ai-agent/ai-records';
import { expect, test } from 'vitest';
import type { Conversation } from '../../conversation/conversation';
import type { Message } from '../../conversation/message';
import { optimisticMessageId } from '../../conversation/optimistic-message';
import { listedAiConversations } from './ai-conversation-list';
import { nextPageResult, NO_HITS, showsNoMatchWords } from './content-search';
import { continuedFromLineOf } from './continued-from';
import { canAskAgainAt, canEditAt, lastTurnOf, mayDecideInChatMode } from './message-extras-rules';

const agents = [{ id: 'writer', name: '寫手' }];
const inChat = { isAIConversation: true, isTaskConversation: false, hasOpenConversation: true };
const unsaved = optimisticMessageId(() => 'x');
const scheduled = aiReply('s', {
  metadata: { scheduled_work: { workflow_id: 'w', name: 'n', request: 'r' } },
});

test('the list shows either archived or other conversations, starred ones first, and is searched by their shown titles', () => {
  const all = [
    aiConversation('new', { title: 'Weekly report', last_message_at: '2026-07-15T00:00:00Z' }),
    aiConversation('star', { custom_agent_id: 'writer', is_starred: true }),
    aiConversation('old', { title: 'Old report', is_archived: true }),
  ];
  const ids = (status: 'active' | 'archived', search: string) =>
    listedAiConversations(all, status, search, agents).map(({ id }) => id);

  // Blank words match every title, so the first search shows the order alone: the starred
  // conversation leads. 'Old report' is missing from the second because the status is checked too,
  // and the third finds a conversation by its agent's name.
  expect([
    ids('active', '  '),
    ids('active', ' REPORT '),
    ids('active', '寫手'),
    ids('archived', ''),
  ]).toEqual([['star', 'new'], ['new'], ['star'], ['old']]);
  // Sorting works on the filtered copy, so the caller's list keeps its order.
  expect(all[0]?.id).toBe('new');
});

test('the next page adds only new conversations, and "no match" is not shown before the site has responded', () => {
  const hit = (id: string) => ({
    conversation: aiConversation(id),
    message: { id, created_at: null, excerpt: '' },
  });

  // Conversation 'a' is on both pages and stays at its first place. The page number and `hasMore`
  // come from the new answer.
  expect(
    nextPageResult([hit('a'), hit('b')], { hits: [hit('a'), hit('c')], page: 2, hasMore: false }),
  ).toEqual({
    hits: [hit('a'), hit('b'), hit('c')],
    page: 2,
    hasMore: false,
    more: 'idle',
  });
  expect(nextPageResult([hit('a')], null)).toEqual({ more: 'failed' });
  const states = ['searching', 'failed', 'needs-connection', 'answered'] as const;
  // The search word must not be blank, because a blank search returns true before the state is
  // looked at. `NO_HITS` keeps the other values equal, so only the state makes the difference.
  expect(states.map((state) => showsNoMatchWords('a', [], { ...NO_HITS, state }))).toEqual([
    false,
    false,
    false,
    true,
  ]);
});

test('the source of a continued conversation counts as deleted only once the conversation itself is synced', () => {
  const open = aiConversation('copy', { source_conversation_id: 'source' });
  const lineWith = (...synced: Conversation[]) => continuedFromLineOf(open, synced, agents);

  // The three steps follow the order of syncing: nothing yet, then the conversation without its
  // source, then both.
  expect(lineWith()).toBeNull();
  expect(lineWith(open)).toEqual({ sourceId: null, words: '接續自一段已刪除的對話' });
  expect(lineWith(open, aiConversation('source', { custom_agent_id: 'writer' }))).toEqual({
    sourceId: 'source',
    words: '接續自「寫手」',
  });
});

// The numbers are the indexes of the messages that get the button for repeating and the one for
// editing, and -1 means none. In the first row the last reply, at 4, can be repeated and the
// prompt at 2 edited. After a failed reply, both buttons are at the prompt.
test.each<[string, Message[], number, number]>([
  ['a turn of two replies', [aiPrompt('1'), aiReply('2'), aiPrompt('3'), aiReply('4'), aiReply('5')], 4, 2],
  ['a reply that failed', [aiReply('1'), aiPrompt('2'), aiReply(unsaved)], 1, 1],
  ['a prompt that was not saved', [aiPrompt('1'), aiReply('2'), aiPrompt(unsaved)], -1, -1],
  ['a Scheduled Reply after the last turn', [aiPrompt('1'), aiReply('2'), scheduled], -1, -1],
])(
  'after %s, the buttons for repeating and editing are at the right messages',
  (_, messages, askAgain, edit) => {
    // The last turn is worked out from the whole list, then each index is tried until one is
    // allowed.
    const where = (can: typeof canEditAt, context = inChat) =>
      messages.findIndex((_message, index) => can(lastTurnOf(messages), index, context));

    expect([where(canAskAgainAt), where(canEditAt)]).toEqual([askAgain, edit]);
    // The same messages offer no repeating once the conversation is a task.
    expect(where(canAskAgainAt, { ...inChat, isTaskConversation: true })).toBe(-1);
  },
);

test('a question in Chat Mode can be answered after a failed reply and a Scheduled Reply, but not after a new prompt', () => {
  // Index 1 is the reply that asks, and `later` is the one message after it.
  const mayDecideBefore = (later: Message) =>
    mayDecideInChatMode([aiPrompt('1'), aiReply('2'), later], 1, inChat);
  expect([aiReply(unsaved), scheduled, aiPrompt('3')].map(mayDecideBefore)).toEqual([true, true, false]);
});
