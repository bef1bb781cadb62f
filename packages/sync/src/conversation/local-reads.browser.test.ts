/*
 * Checks the local reads of conversations, messages, scheduled messages and AI data by writing
 * rows into a test store and comparing what the reads return. The tests share one store, which is
 * emptied before each of them, so a test has to fill the rows it relies on. Filling a row again
 * under the same id plays the part of a later change by the sync.
 */
import type { Message } from '@velmora/core/conversation/message';
import { senderKindOf, USER_PARTICIPANT_TYPE as PERSON } from '@velmora/core/conversation/sender-types';
import { createTestStore, fillSynced } from '@velmora/test-kit/local-store';
import { afterAll, beforeEach, describe, expect, test } from 'vitest';
import { readAiConversationById, readAiConversations } from '../ai-agent/ai-conversation-reads';
import { aiMessagesFor, readAiMessages } from '../ai-agent/ai-message-reads';
import { readIsAiProcessing } from '../ai-agent/is-ai-processing';
import { readTaskPanel } from '../ai-agent/task-panel-reads';
import { readEnvironments } from '../ai-agent/environment-reads';
import { createLocalChatStore } from '../local-chat-store/local-chat-reader';
import type { WorkspaceRows } from '../local-workspace-store/workspace-schema';
import { readConversationById, readConversations, readFirstConversations } from './conversation-reads';
import { chatMessagesFor, createMessageHistory } from './message-history';
import { queryMessageById, queryThreadReplies, readConversationMessages } from './message-reads';
import { readBlockedIds } from './read-blocked-ids';
import { readScheduledMessages } from './read-scheduled-messages';
import { aiMessageTable, chatMessageTable } from './watched-message-tables';

const store = createTestStore();
const reader = createLocalChatStore({ workspaceStore: store });
const queries = () => reader.queryBuilder();

beforeEach(async () => {
  await store.empty();
  await reader.openLocal();
});
afterAll(() => store.clearAndClose());

type Row<Name extends keyof WorkspaceRows> = Partial<WorkspaceRows[Name]> & { id: string };
const fill = <Name extends keyof WorkspaceRows>(table: Name, ...rows: Row<Name>[]) =>
  fillSynced(store.powerSync()!, table, rows);

/**
 * Months count from 0, so 6 is July. Seconds above 59 carry over: `at(99)` is 00:01:39. ISO
 * strings in UTC sort as text in the order of time, which the SQL comparisons need.
 */
const at = (second: number) => new Date(Date.UTC(2026, 6, 15, 0, 0, second)).toISOString();
const idsOf = (rows: readonly { id: string }[]) => rows.map(({ id }) => id);

/**
 * `more` comes last, so it can replace a default, also with null. Changing the content alone
 * leaves `updated_at` as it was, which the history tests make use of.
 */
const said = (id: string, second: number, more: Partial<Row<'chat_messages'>> = {}) => ({
  id,
  conversation_id: 'c1',
  sender_type: PERSON,
  sender_id: 'chen',
  content: id,
  created_at: at(second),
  updated_at: at(second),
  ...more,
});

/**
 * The id is made of the chat and the person, so filling the same pair again changes the existing
 * row.
 */
const member = (
  conversation_id: string,
  id: string,
  more: Partial<Row<'chat_conversation_participants'>> = {},
) => ({
  id: `${conversation_id}-${id}`,
  conversation_id,
  participant_type: PERSON,
  participant_id: id,
  participant_name: id.toUpperCase(),
  ...more,
});

const reaction = (
  id: string,
  message_id: string,
  emoji: string,
  user_id: string | null,
  user_type = PERSON,
) => ({
  id,
  message_id,
  emoji,
  user_id,
  user_type,
  created_at: id,
});

describe('conversations', () => {
  test("the list holds the person's own chats, with their star, latest message and people", async () => {
    // Three chats must drop out of the list, each for its own reason: the person is in `foreign`
    // just as a workflow, `deleted` has a deletion time, and `ai` has another type. `no JSON` and
    // `pigeon` have to become null.
    await fill(
      'chat_conversations',
      { id: 'c1', type: 'internal', is_group: 1, updated_at: at(1), metadata: 'no JSON' },
      { id: 'c2', type: 'external', external_platform: 'pigeon', updated_at: at(2) },
      { id: 'foreign', type: 'internal' },
      { id: 'deleted', type: 'internal', deleted_at: at(0) },
      { id: 'ai', type: 'ai' },
    );
    // `chen` is filled first but joined later, so `lin` is expected first among the people. The
    // archive mark is on the row of `chen` and must not show up for `lin`.
    await fill(
      'chat_conversation_participants',
      member('c1', 'chen', { role: 'owner', is_archived: 1, created_at: at(2) }),
      member('c1', 'lin', { role: 'admin', is_starred: 1, created_at: at(1) }),
      ...['c2', 'deleted', 'ai'].map((id) => member(id, 'lin')),
      member('foreign', 'lin', { participant_type: 'workflow', is_starred: 1 }),
    );
    await fill(
      'chat_messages',
      said('latest', 1),
      said('reply', 2, { parent_id: 'latest' }),
      said('gone', 3, { deleted_at: at(4) }),
    );

    const [customer, group, ...others] = await readConversations(queries(), 'lin');
    expect(others).toEqual([]);
    expect(customer).toMatchObject({
      id: 'c2',
      external_platform: null,
      latest_message: [],
      unread_count: 0,
    });
    expect(customer).not.toHaveProperty('is_group');
    expect(group).toMatchObject({
      is_group: true,
      is_starred: true,
      is_archived: false,
      metadata: null,
      unread_count: 1,
      latest_message: [{ id: 'latest' }],
      participants: [{ role: 'admin', participant: { id: 'lin', name: 'LIN' } }, { role: 'member' }],
    });

    // Reading by id is more lenient than the list and finds `foreign` and `deleted`. The star in
    // `foreign` is on a workflow's row, which the left join does not match, so it reads as false.
    const byId = (id: string) => readConversationById(queries(), id, 'lin');
    expect(await Promise.all(['foreign', 'deleted', 'ai'].map(byId))).toMatchObject([
      { is_starred: false },
      { id: 'deleted' },
      null,
    ]);
  });

  test('the top of a long list has the starred chats and those with the newest messages', async () => {
    const ids = Array.from({ length: 120 }, (_, index) => `c${index}`);
    const isNew = { last_message_at: null, created_at: at(500) };
    await fill(
      'chat_conversations',
      ...ids.map((id, index) => ({
        id,
        type: 'internal',
        last_message_at: at(index),
        ...(index === 1 && isNew),
      })),
    );
    await fill(
      'chat_conversation_participants',
      ...ids.map((id) => member(id, 'lin', { is_starred: Number(id === 'c0') })),
    );
    const first = idsOf(await readFirstConversations(queries(), 'lin'));
    // `c1` has no message, so its creation time, second 500, makes it the newest. With the 99
    // chats from `c119` down to `c21`, that fills the limit of 100. `c0` is too old but starred,
    // which makes 101.
    expect(first.toSorted()).toEqual(['c0', 'c1', ...ids.slice(21)].toSorted());
  });

  // The person has read up to second 5, and a message from exactly then counts as read. The chats
  // have no time of a customer message, so no type can be found from them, and `line` counts as
  // one of `EXTERNAL_PLATFORMS`. The null sender needs its own check in SQL, where a comparison
  // with null is not true.
  test.each<[string, string, Partial<Row<'chat_messages'>>, number]>([
    ["a colleague's message", 'internal', {}, 1],
    ['one that was read', 'internal', { created_at: at(5) }, 0],
    ["the person's own", 'internal', { sender_id: 'lin' }, 0],
    ["a workflow's under the person's id", 'internal', { sender_id: 'lin', sender_type: 'workflow' }, 1],
    ['one without a sender', 'internal', { sender_id: null, sender_type: null }, 1],
    ["a colleague's reply to a customer", 'external', {}, 0],
    ["a customer's", 'external', { sender_type: 'line' }, 1],
  ])('whether a message counts as unread: %s', async (_, type, message, unread) => {
    await fill('chat_conversations', { id: 'c1', type });
    await fill('chat_conversation_participants', member('c1', 'lin', { last_read_at: at(5) }));
    await fill('chat_messages', said('m', 6, message));
    expect(await readConversations(queries(), 'lin')).toMatchObject([{ unread_count: unread }]);
  });

  test("the site's words for customers and workflows are learned from the chats", async () => {
    // `c2` has no messages on the device. The type of its last sender is still learned, because
    // the last message and the last customer message have the same time.
    const last = { last_message_at: at(7), last_message_sender_type: 'Site\\Visitor' };
    await fill(
      'chat_conversations',
      { id: 'c1', type: 'external', updated_at: at(2) },
      { id: 'c2', type: 'external', updated_at: at(1), ...last, last_customer_message_at: at(7) },
      { id: 'c3', type: 'internal', updated_at: at(0) },
    );
    await fill(
      'chat_conversation_participants',
      ...['c1', 'c2', 'c3'].map((id) => member(id, 'lin', { last_read_at: at(5) })),
      member('c3', 'daily', { participant_type: 'Site\\Flow' }),
    );
    const types = ['Site\\Visitor', 'Site\\Visitor', 'Site\\Flow', 'Site\\Note', 'system'];
    // This `at` is the index and hides the helper of that name. All five messages have second 6,
    // so the ids `m0` to `m4` decide their order.
    await fill('chat_messages', ...types.map((sender_type, at) => said(`m${at}`, 6, { sender_type })));
    const [first] = await readConversations(queries(), 'lin');
    expect(first).toMatchObject({ id: 'c1', unread_count: 2 });
    const messages = await readConversationMessages(queries(), 'c1', 'lin');
    // `senderKindOf` gets no store, so it depends on the words learned during `readConversations`
    // above. `Site\\Note` belongs to no known customer or workflow and ends up as `system`.
    expect(messages.map(senderKindOf)).toEqual(['platform', 'platform', 'workflow', 'system', 'system']);
  });

  // `asks` and `answers` both match the time of the last customer message. If the colleague's type
  // were not left out, it would pass for a customer's, and both chats would have 2 unread messages
  // instead of 1. `c2` has no customer time and relies on the type found in `c1`.
  test('a colleague who answers in the same second as the customer is not taken for a customer', async () => {
    const written = { type: 'external', last_customer_message_at: at(6), last_message_at: at(6) };
    await fill(
      'chat_conversations',
      { id: 'c1', updated_at: at(2), ...written, last_message_sender_type: PERSON },
      { id: 'c2', updated_at: at(1), type: 'external' },
    );
    await fill(
      'chat_conversation_participants',
      ...['c1', 'c2'].map((id) => member(id, 'lin', { last_read_at: at(5) })),
    );
    await fill(
      'chat_messages',
      said('asks', 6, { sender_type: 'Site\\Guest' }),
      said('answers', 6),
      said('of a colleague', 7, { conversation_id: 'c2' }),
      said('of another guest', 7, { conversation_id: 'c2', sender_type: 'Site\\Guest' }),
    );
    const chats = await readConversations(queries(), 'lin');
    expect(chats.map(({ unread_count }) => unread_count)).toEqual([1, 1]);
  });

  // Here the count comes from the chat's own row and is at most 1. Customer chats compare the last
  // customer message with the read time: second 4 is before 5, so the count is 0, although the
  // last message is from second 7. A missing time makes the comparison null, which becomes 0.
  test.each<[string, Partial<Row<'chat_conversations'>>, number]>([
    ['was not read', {}, 1],
    ['was read', { last_message_at: at(4) }, 0],
    ["is the person's own", { last_message_sender_id: 'lin' }, 0],
    [
      "is a workflow's under the person's id",
      { last_message_sender_id: 'lin', last_message_sender_type: 'workflow' },
      1,
    ],
    ['is of a customer', { type: 'external', last_customer_message_at: at(7) }, 1],
    ['answers a customer whose message was read', { type: 'external', last_customer_message_at: at(4) }, 0],
    ['does not exist', { last_message_at: null }, 0],
  ])(
    'in a chat without messages on the device, one is unread if the last one %s',
    async (_, chat, unread) => {
      const last = { last_message_at: at(7), last_message_sender_id: 'chen' };
      await fill('chat_conversations', { id: 'c1', type: 'internal', ...last, ...chat });
      await fill('chat_conversation_participants', member('c1', 'lin', { last_read_at: at(5) }));
      expect(await readConversations(queries(), 'lin')).toMatchObject([{ unread_count: unread }]);
    },
  );
});

describe('messages', () => {
  test('a message has its sender, attachments, reactions and thread', async () => {
    // `wu` takes part as a workflow, but message `b` has a person's type with that id, so it must
    // come out without a sender.
    await fill(
      'chat_conversation_participants',
      member('c1', 'chen'),
      member('c1', 'wu', { participant_type: 'workflow' }),
    );
    // `a` and `b` have the same time and are filled in reverse, so the id has to order them. The
    // stray reply names `b` as its parent but is in another chat, so `b` gets no thread.
    await fill(
      'chat_messages',
      said('b', 1, { sender_id: 'wu', type: 'sticker', metadata: '{"pics":"none"}' }),
      said('a', 1, { metadata: '{"files":[{"id":1}]}' }),
      said('undated', 0, { created_at: null }),
      said('second reply', 3, { parent_id: 'a' }),
      said('first reply', 2, { parent_id: 'a' }),
      said('deleted reply', 4, { parent_id: 'a', deleted_at: at(5) }),
      said('stray reply', 6, { parent_id: 'b', conversation_id: 'c2' }),
    );
    // The reaction without a user raises the count to 2 but adds nobody to `users`. `favorite`
    // comes from a workflow with the id `lin`, so it is not the person's own.
    await fill(
      'chat_message_reactions',
      reaction('1', 'a', 'thumb_up', 'lin'),
      reaction('2', 'a', 'favorite', 'lin', 'workflow'),
      reaction('3', 'a', 'thumb_up', null),
    );

    const messages = await readConversationMessages(queries(), 'c1', 'lin');
    expect(idsOf(messages)).toEqual(['undated', 'a', 'b']);
    expect(messages[1]).toMatchObject({
      type: 'text',
      files: [{ id: 1 }],
      sender: { id: 'chen', type: PERSON, name: 'CHEN', avatarUrl: null },
      thread: { replies_count: 2, latest_reply_at: at(3) },
      reactions: [
        { emoji: 'thumb_up', count: 2, users: [{ id: 'lin', type: PERSON, name: '' }], reacted: true },
        { emoji: 'favorite', count: 1, reacted: false },
      ],
    });
    expect(messages[2]).toMatchObject({ type: 'sticker', pics: [], thread: null });
    expect(messages[2]).not.toHaveProperty('sender');

    expect(await queryMessageById(queries(), 'a', 'lin')).toEqual(messages[1]);
    expect(await queryMessageById(queries(), 'deleted reply', 'lin')).toBeNull();
    expect(idsOf(await queryThreadReplies(queries(), 'a', 'lin'))).toEqual(['first reply', 'second reply']);
  });

  test('a long history shows its newest first, follows every change, and keeps unchanged objects', async () => {
    // Three messages each have the same time, so that some borders and pages begin between messages with equal times.
    const numbered = (index: number, more = {}) =>
      said(`m${String(index).padStart(2, '0')}`, Math.floor(index / 3), more);
    await fill('chat_conversation_participants', member('c1', 'chen'));
    await fill('chat_messages', ...Array.from({ length: 20 }, (_, index) => numbered(index)));
    // The newest 4 messages begin with `m16`, but `m15` has the same second 5. A border that
    // compared times alone would lose or repeat a message there.
    const history = createMessageHistory('c1', chatMessagesFor('lin'), { recent: 4, mostRecent: 6, page: 4 });

    let early: readonly Message[] = [];
    let shown = await history.read(queries(), { onRecent: (messages) => (early = messages) });
    expect(idsOf(early)).toEqual(['m16', 'm17', 'm18', 'm19']);
    expect(shown).toHaveLength(20);
    // `toBe` compares identity: the full history has to reuse the objects handed to `onRecent`,
    // and a read without changes has to return the very same array.
    expect(shown.at(-1)).toBe(early.at(-1));
    expect(await history.read(queries())).toBe(shown);

    // Returns the ids of the messages that are new objects after a change. `includes` compares by
    // identity, so a message that was rebuilt without need shows up even if its content is equal.
    // Awaiting the write first lets the next read see it.
    const newObjectsAfter = async (change: Promise<void>) => {
      await change;
      const before = shown;
      shown = await history.read(queries());
      // This reads all messages from scratch, so `history` must have the same ones after each change.
      expect(shown).toEqual(await readConversationMessages(queries(), 'c1', 'lin'));
      return idsOf(shown.filter((message) => !before.includes(message)));
    };
    expect(await newObjectsAfter(fill('chat_messages', numbered(20)))).toEqual(['m20']);
    expect(
      await newObjectsAfter(fill('chat_messages', numbered(2, { content: 'm2!', updated_at: at(99) }))),
    ).toEqual(['m02']);
    // The content changes while `updated_at` stays at second 99, so comparing that time alone
    // would miss it.
    expect(
      await newObjectsAfter(fill('chat_messages', numbered(2, { content: 'm2?', updated_at: at(99) }))),
    ).toEqual(['m02']);
    expect(await newObjectsAfter(fill('chat_messages', numbered(3, { metadata: '{"pics":[]}' })))).toEqual([
      'm03',
    ]);
    // A deletion makes no new object. The comparison with the full read checks that `m04` is gone.
    expect(await newObjectsAfter(fill('chat_messages', numbered(4, { deleted_at: at(99) })))).toEqual([]);
    // A reaction, like the reply below, leaves the message's own row untouched, and still its
    // message must be rebuilt.
    expect(await newObjectsAfter(fill('chat_message_reactions', reaction('1', 'm05', 'star', 'wu')))).toEqual(
      ['m05'],
    );
    expect(await newObjectsAfter(fill('chat_messages', said('r', 50, { parent_id: 'm06' })))).toEqual([
      'm06',
    ]);
    expect(await newObjectsAfter(fill('chat_messages', said('late', 1)))).toEqual(['late']);
    const burst = Array.from({ length: 9 }, (_, index) => numbered(21 + index));
    expect(await newObjectsAfter(fill('chat_messages', ...burst))).toEqual(idsOf(burst));
    const renamed = fill('chat_conversation_participants', member('c1', 'chen', { participant_name: '陳' }));
    // All messages were sent by `chen`, so all get the new name and are rebuilt: the first 20,
    // plus `m20`, minus the deleted `m04`, plus `late` and the burst of 9, makes 30.
    expect(await newObjectsAfter(renamed)).toHaveLength(30);
  });

  test('the history of an AI conversation follows changes of old messages, and keeps unchanged objects', async () => {
    const creator = { id: 'lin', name: '林' };
    await fill('ai_messages', ...Array.from({ length: 9 }, (_, index) => said(`m${index}`, index)));
    const history = createMessageHistory('c1', aiMessagesFor(creator), { recent: 2, mostRecent: 4, page: 3 });
    const before = await history.read(queries());
    expect(await history.read(queries())).toBe(before);

    // Both messages are older than the newest 4, and `m1` keeps its `updated_at`. Deleting one of
    // the 9 leaves 8 and makes no new object.
    await fill('ai_messages', said('m1', 1, { content: 'new' }), said('m2', 2, { deleted_at: at(99) }));
    const after = await history.read(queries());
    expect(after).toEqual(await readAiMessages(queries(), 'c1', creator));
    expect(after).toHaveLength(8);
    expect(idsOf(after.filter((message) => !before.includes(message)))).toEqual(['m1']);
  });

  test('an aborted read does not make the next one incomplete', async () => {
    await fill('chat_messages', ...Array.from({ length: 9 }, (_, index) => said(`m${index}`, index)));
    const history = createMessageHistory('c1', chatMessagesFor('lin'), { recent: 2, mostRecent: 4, page: 3 });
    // The signal is aborted before the read begins. The same history is read again, so nothing
    // kept from the failed attempt may pass for complete.
    await expect(history.read(queries(), { signal: AbortSignal.abort() })).rejects.toThrow(/abort/);
    expect(await history.read(queries())).toHaveLength(9);
  });

  test('a conversation of 40,000 messages opens', { timeout: 60_000 }, async () => {
    // The times are compared as text, so `%05d` pads them to equal length. Without that, 10 would
    // come before 9 and the last message would not be 40000.
    await store.powerSync()!.execute(`
      with recursive numbers(n) as (select 1 union all select n + 1 from numbers where n < 40000)
      insert into ps_data__chat_messages (id, data)
      select n, json_object('conversation_id', 'c1', 'created_at', printf('%05d', n)) from numbers`);
    await fill('chat_message_reactions', reaction('1', '1', 'star', 'wu'));
    const messages = await readConversationMessages(queries(), 'c1', 'lin');
    expect([messages.length, messages[0]?.reactions.length, messages.at(-1)?.id]).toEqual([
      40_000,
      1,
      '40000',
    ]);
  });

  test('the notifier reads what others have sent since its last position, but nothing of a blocked person', async () => {
    await fill('chat_conversation_participants', member('c2', 'chen'));
    // A block works in one direction here: `lin` misses the message of `wu`, but still gets the
    // one of `chen`, whom `wu` has blocked.
    await fill(
      'person_blocks',
      { id: '1', blocker_id: 'lin', blocked_id: 'wu' },
      { id: '2', blocker_id: 'wu', blocked_id: 'chen' },
    );
    // `own` has a workflow's type but the person's id, and is left out all the same, unlike in the
    // unread count.
    await fill(
      'chat_messages',
      said('seen', 1),
      said('reply', 3, { conversation_id: 'c2', parent_id: 'x' }),
      said('system', 2, { sender_id: null }),
      said('own', 4, { sender_id: 'lin', sender_type: 'workflow' }),
      said('blocked', 5, { sender_id: 'wu' }),
      said('deleted', 6, { deleted_at: at(7) }),
    );
    await fill('ai_conversations', { id: 'c1', unread_count: 1 });
    await fill(
      'ai_messages',
      said('prompt', 2, { sender_id: 'lin' }),
      said('answer', 3, { sender_id: null }),
    );

    const chat = chatMessageTable(reader, 'lin', () => {});
    // The newest time includes the blocked message of second 5, but not the deleted one. The
    // position is exclusive, so `seen`, at exactly second 1, is not returned.
    expect(await chat.newestTime()).toBe(at(5));
    expect(await chat.messagesAfter(at(1))).toMatchObject([
      { id: 'system' },
      { id: 'reply', sender: { name: 'CHEN' } },
    ]);
    expect(idsOf(await aiMessageTable(reader, 'lin').messagesAfter(at(1)))).toEqual(['answer']);
    expect(await readBlockedIds(queries(), 'lin')).toEqual(['wu']);
  });

  test('Scheduled Messages are sorted by time, in UTC, without invalid ones', async () => {
    const row = {
      writer_id: 'lin',
      conversation_id: 'c1',
      status: 'waiting',
      send_at: '2026-07-15 09:00:00',
    };
    // Both valid rows have the same time, and `a` must come first although `b` is filled first.
    // The time has no zone and is taken as 8 hours ahead of UTC, so 09:00 becomes 01:00. The null
    // mention is dropped, and the id 7 becomes a string.
    await fill(
      'chat_scheduled_messages',
      { ...row, id: 'b', metadata: '[]', status: 'a word of the site' },
      {
        ...row,
        id: 'a',
        mentions: '[{"kind":"member","id":7,"name":"王"},null]',
        metadata: '{"pics":[{"id":1}]}',
      },
      { ...row, id: 'no time', send_at: 'soon' },
      { ...row, id: 'foreign', writer_id: 'chen' },
    );
    expect(await readScheduledMessages(queries(), 'lin')).toMatchObject([
      { id: 'a', sendAt: '2026-07-15T01:00:00.000Z', mentions: [{ id: '7', name: '王' }], pics: [{ id: 1 }] },
      { id: 'b', content: '', parentId: null, mentions: [], pics: [], files: [] },
    ]);
  });
});

describe('the AI agent', () => {
  test('deleted conversations and messages are left out', async () => {
    await fill(
      'ai_conversations',
      {
        id: 'c1',
        creator_id: 'lin',
        updated_at: at(1),
        unread_count: 2,
        mode: 'task',
        metadata: '{"is_ai_processing":true}',
      },
      {
        id: 'c2',
        creator_id: 'lin',
        updated_at: at(2),
        is_coding: 1,
        metadata: '{"is_ai_processing":"true"}',
      },
      { id: 'deleted', creator_id: 'lin', deleted_at: at(3) },
      { id: 'foreign', creator_id: 'chen' },
    );
    // `answer` carries the creator's id but the type `ai`, so it does not get the creator's name.
    // `dropped` is newer but deleted, which leaves `answer` as the latest message.
    await fill(
      'ai_messages',
      said('prompt', 1, { sender_id: 'lin' }),
      said('answer', 2, { sender_type: 'ai', sender_id: 'lin', type: 'sticker' }),
      said('dropped', 3, { deleted_at: at(4) }),
    );
    expect(await readAiConversations(queries(), 'lin')).toMatchObject([
      { id: 'c2', type: 'ai', mode: 'chat', is_coding: true, latest_message: [] },
      { id: 'c1', mode: 'task', unread_count: 2, latest_message: [{ id: 'answer' }] },
    ]);
    expect(await readAiConversationById(queries(), 'deleted')).toBeNull();
    // Processing requires the JSON value true: the string in `c2` does not count, nor does a
    // conversation without a row.
    const isProcessing = (id: string) => readIsAiProcessing(store.powerSync()!, id);
    expect(await Promise.all(['c1', 'c2', 'none'].map(isProcessing))).toEqual([true, false, false]);

    const messages = await readAiMessages(queries(), 'c1', { id: 'lin', name: '林' });
    expect(messages.map(({ type, sender }) => [type, sender?.name])).toEqual([
      ['text', '林'],
      ['text', undefined],
    ]);
  });

  test('the task panel and the Environments treat unknown values as missing', async () => {
    expect((await readTaskPanel(queries(), 'c1')).wake).toBeNull();
    const of = { conversation_id: 'c1' };
    await fill('ai_conversations', { id: 'c1', work_folder_id: 'f1', task_wake_at: at(9) });
    // The unknown kind `lunar` has two results: the panel passes it on as it is, while `kindOf`
    // makes it `local` for the Environments.
    await fill('work_folders', {
      id: 'f1',
      name: '出貨',
      kind: 'lunar',
      cloud_state: 'new',
      clone_state: 'done',
      allow_writes: 1,
    });
    await fill('computers', { id: 'pc' });
    // Both goals have position 1, so the creation time decides and `b` comes first. The unknown
    // state `new` becomes null.
    await fill(
      'ai_task_goals',
      { ...of, id: 'a', position: 1, created_at: at(2), state: 'new' },
      { ...of, id: 'b', position: 1, created_at: at(1), state: 'done' },
      { id: 'foreign', conversation_id: 'c2' },
    );
    // The flag 2 reads as false here, whereas `allow_writes` goes through `Boolean`, which takes
    // any number but 0 for true.
    await fill('ai_task_subtasks', { ...of, id: 's', is_specialist: 2, model: '', state: 'running' });
    await fill('ai_task_outputs', { ...of, id: 'o', kind: 'app_thing', thing_type: 'new' });
    await fill('ai_task_context_items', { ...of, id: 'i', kind: 'fact', content: '九月' });

    expect(await readTaskPanel(queries(), 'c1')).toMatchObject({
      goals: [
        { id: 'b', state: 'done' },
        { id: 'a', state: null },
      ],
      subtasks: [{ is_specialist: false, model: null, state: 'running', worked_seconds: 0 }],
      outputs: [{ kind: 'app_thing', thing_type: null, title: '' }],
      contextItems: [{ kind: 'fact', content: '九月' }],
      wake: { task_wake_at: at(9), environment_name: '出貨', environment_kind: 'lunar' },
    });
    expect(await readEnvironments(queries())).toMatchObject({
      environments: [
        { kind: 'local', cloud_state: null, clone_state: 'done', allow_writes: true, allow_commands: false },
      ],
      computers: [{ id: 'pc', name: '', reported_at: null }],
    });
  });
});
