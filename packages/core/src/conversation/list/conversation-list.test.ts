/*
 * Checks the conversation list as a whole: filtering and order on a tab, unread counts, the
 * manager filter's labels and the merging of a new read into the rows already held. Most tests
 * share one set of six conversations, so a change to a fixture can alter the expected ids, sums
 * and lengths in several of them. The last test covers the comparison on which merging relies.
 */
import { conversationWith } from '@velmora/test-kit/chat-records';
import { expect, test } from 'vitest';
import { holdsSameData } from '../../value/holds-same-data';
import { conversationsOnTab, type TabFilter } from './conversation-list';
import { managerFilterLabel } from './customer-managers';
import { mergeConversationRows } from './merge-conversation-rows';
import { unreadBadgeOf, unreadCountsByTab } from './unread-counts';

const conversations = [
  // A time without a zone is in Taipei. So this is 01:30 UTC, which is earlier than the next one.
  conversationWith({ id: 'older', last_message_at: '2026-07-15 09:30:00', unread_count: 2 }),
  conversationWith({ id: 'newer', last_message_at: '2026-07-15T02:00:00Z' }),
  conversationWith({ id: 'starred', is_starred: true }),
  conversationWith({ id: 'archived', is_archived: true, unread_count: 5 }),
  conversationWith({
    id: 'managed',
    type: 'external',
    metadata: { external_managers: [7] },
    unread_count: 1,
  }),
  conversationWith({ id: 'open', type: 'external', metadata: { external_managers: '7' } }),
];

// The first case shows that the manager filter leaves internal chats alone. In the last,
// `external_managers` is the text '7' and not an array, so 'open' counts as unassigned.
test.each<[Partial<TabFilter>, string[]]>([
  [{ managerFilter: '7' }, ['starred', 'newer', 'older']],
  [{ status: 'archived' }, ['archived']],
  [{ tab: 'external', managerFilter: '7' }, ['managed']],
  [{ tab: 'external', managerFilter: 'unassigned' }, ['open']],
])('the conversations that are listed with the filter %j', (filter, ids) => {
  const listed = conversationsOnTab(conversations, {
    tab: 'internal',
    status: 'active',
    managerFilter: 'all',
    ...filter,
  });
  expect(listed.map(({ id }) => id)).toEqual(ids);
});

test('unread messages are counted for each tab, a badge shows at most 99+, and the filter by person shows the name', () => {
  // The 5 unread messages of 'archived' are left out, so internal has only the 2 of 'older'.
  expect(unreadCountsByTab(conversations)).toEqual({ internal: 2, ai: 0, external: 1 });
  expect([undefined, 0, -3, 99, 100].map(unreadBadgeOf)).toEqual([null, null, null, 99, '99+']);
  const users = [{ id: '7', name: '王' }];
  expect(['all', '7', '42'].map((filter) => managerFilterLabel(filter, users))).toEqual([
    '全部',
    '王',
    '使用者 #42',
  ]);
});

test('a new read replaces only the rows that changed', () => {
  const read = structuredClone(conversations);
  // The same rows in another order count as no change.
  expect(mergeConversationRows(conversations, read.toReversed())).toBeNull();
  // Every remaining row is unchanged here. The different length alone makes the result non-null.
  expect(mergeConversationRows(conversations, read.slice(1))).toHaveLength(5);

  // `read` is a deep clone, so this edit of 'managed' does not reach the shared fixture.
  read[4]!.metadata = { external_managers: [7, 8] };
  const merged = mergeConversationRows(conversations, read)!;
  // `includes` compares by identity, so it finds exactly the rows that were not kept as the old
  // objects.
  expect(merged.filter((row) => !conversations.includes(row))).toEqual([read[4]]);
});

test.each([
  [{ a: 1, b: [NaN] }, { b: [NaN], a: 1 }, true],
  [['x'], { 0: 'x' }, false],
  [null, {}, false],
  [{ a: undefined }, { b: undefined }, true],
  [0, -0, false],
])('%j and %j hold the same data: %s', (first, second, same) => {
  // Both directions are compared, because a check over the keys of one side could miss a key of
  // the other.
  expect([holdsSameData(first, second), holdsSameData(second, first)]).toEqual([same, same]);
});
