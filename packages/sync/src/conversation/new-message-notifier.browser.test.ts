import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { USER_PARTICIPANT_TYPE } from '@velmora/core/conversation/sender-types';
import { createTestStore, fillSynced } from '@velmora/test-kit/local-store';
import { expect, onTestFinished, test } from 'vitest';
import { createLocalChatStore } from '../local-chat-store/local-chat-reader';
import { createNewMessageNotifier } from './new-message-notifier';

const row = (id: string, second: number, fields = {}) => ({
  id,
  conversation_id: 'c1',
  sender_id: 'chen',
  content: id,
  created_at: `2026-07-15T02:00:${String(second).padStart(2, '0')}.000000`,
  ...fields,
});

async function startNotifier(refuses: (id: string) => boolean = () => false, hasSynced = true) {
  const reader = createLocalChatStore({ workspaceStore: createTestStore() });
  const database = await reader.openLocal();
  const setSynced = (hasSynced: boolean) => {
    Object.assign(database, { currentStatus: { hasSynced } });
    const { listeners } = database as unknown as { listeners: Iterable<{ statusChanged?(): void }> };
    for (const listener of listeners) listener.statusChanged?.();
  };
  setSynced(hasSynced);
  await fillSynced(database, 'chat_messages', [row('old', 1)]);
  await fillSynced(database, 'ai_messages', [row('old-ai', 1)]);
  await fillSynced(database, 'person_blocks', [{ id: 'b', blocker_id: 'lin', blocked_id: 'wu' }]);

  const handed: string[] = [];
  const timers = createHandTimers();
  const notifier = createNewMessageNotifier({
    reader,
    currentUserId: 'lin',
    timers,
    onNewMessage({ id, pics, sender }) {
      if (refuses(id)) throw new Error('Not now.');
      handed.push([id, pics.length > 0 && 'with a picture', sender?.id].filter(Boolean).join(' '));
    },
  });
  await notifier.start();
  onTestFinished(async () => {
    notifier.stop();
    await database.close();
  });
  const arrive = (...rows: ReturnType<typeof row>[]) => fillSynced(database, 'chat_messages', rows);
  return { database, handed, timers, arrive, endFirstSync: () => setSynced(true) };
}

test('reports the new messages of others, in chats and AI conversations, oldest first', async () => {
  const { database, handed, arrive } = await startNotifier();
  await arrive(
    row('b', 5),
    row('own', 3, { sender_id: 'lin' }),
    row('blocked', 4, { sender_id: 'wu' }),
    row('a', 2),
  );
  // An AI reply has no sender, so the alert names the Agent of its conversation. This conversation lacks its unread
  // count, which the site may leave out.
  await fillSynced(database, 'ai_conversations', [{ id: 'c1', creator_id: 'lin', custom_agent_id: 'guide' }]);
  await fillSynced(database, 'ai_messages', [row('reply', 6, { sender_id: null, content: '' })]);
  await expect.poll(() => handed).toEqual(['a', 'b', 'reply guide']);
});

test('an empty message waits for its picture, but not longer than ten seconds', async () => {
  const { handed, timers, arrive } = await startNotifier();
  await arrive(row('soon', 2, { content: '' }), row('never', 3, { content: '' }), row('words', 4));
  await expect.poll(() => handed).toEqual(['words']);

  const pics = [{ id: 1, name: 'a.png', url: '/a.png', mime_type: 'image/png', size: 1 }];
  await arrive(row('soon', 2, { content: '', metadata: JSON.stringify({ pics }) }));
  await expect.poll(() => handed).toEqual(['words', 'soon with a picture']);
  await timers.pass(10_000);
  await expect.poll(() => handed).toEqual(['words', 'soon with a picture', 'never']);
});

test('a message that syncs after a newer one, or that was read on another device, is not reported', async () => {
  const { database, handed, arrive } = await startNotifier();
  const own = { conversation_id: 'c2', participant_type: USER_PARTICIPANT_TYPE, participant_id: 'lin' };
  await fillSynced(database, 'chat_conversation_participants', [
    { id: 'own', ...own, last_read_at: row('', 40).created_at },
  ]);
  await arrive(row('newer', 30));
  await expect.poll(() => handed).toEqual(['newer']);
  const inC2 = { conversation_id: 'c2' };
  await arrive(row('late', 20), row('same time', 30), row('read', 40, inC2), row('unread', 41, inC2));
  await expect.poll(() => handed).toEqual(['newer', 'unread']);
});

test('of the messages of an AI Conversation, only as many as it counts as unread are reported', async () => {
  const { database, handed } = await startNotifier();
  const reply = (id: string, second: number) => row(id, second, { sender_id: null });
  const count = (unread_count: number) =>
    fillSynced(database, 'ai_conversations', [{ id: 'c1', creator_id: 'lin', unread_count }]);
  await count(0);
  // A long conversation must not keep the database busy for all other reads.
  const long = Array.from({ length: 2000 }, (_, at) => ({
    ...reply(`read long ago ${at}`, 5),
    content: '回'.repeat(1000),
    created_at: `2026-07-15T02:00:05.${String(at).padStart(6, '0')}`,
  }));
  await fillSynced(database, 'ai_messages', [...long, reply('just ended', 6)]);
  await count(1);
  await expect.poll(() => handed).toEqual(['just ended']);
});

test('the first sync reports nothing, and the next message is reported', async () => {
  const { handed, arrive, endFirstSync } = await startNotifier(undefined, false);
  await arrive(row('of an opened chat', 10));
  await arrive(row('of another chat', 12));
  endFirstSync();
  let second = 12;
  await expect
    .poll(async () => {
      await arrive(row('new', ++second));
      return [...new Set(handed)];
    })
    .toEqual(['new']);
});

test('a message that could not be reported is reported again at the next change, and the earlier ones are not', async () => {
  const failing = new Set(['b']);
  const { handed, arrive } = await startNotifier((id) => failing.delete(id));
  await arrive(row('a', 2), row('b', 3));
  await expect.poll(() => failing.size).toBe(0);
  await arrive(row('c', 4));
  await expect.poll(() => handed).toEqual(['a', 'b', 'c']);
});

test('the last message of a chat is reported from its own row if the site does not sync the messages of unopened chats', async () => {
  const { database, handed, arrive } = await startNotifier();
  const chat = (id: string, second: number, fields = {}) => ({
    id,
    type: 'internal',
    last_message_at: row(id, second).created_at,
    last_message_preview: '在嗎？',
    last_message_sender_id: 'chen',
    ...fields,
  });
  const change = (...rows: ReturnType<typeof chat>[]) => fillSynced(database, 'chat_conversations', rows);
  // A site that syncs all messages sends those of a new chat a moment after its row.
  await change(chat('c1', 1));
  await change(chat('c1', 1), chat('c2', 2));
  await arrive(row('of c2', 2, { conversation_id: 'c2' }));
  await expect.poll(() => handed).toEqual(['of c2']);

  const [own, blocked] = [{ last_message_sender_id: 'lin' }, { last_message_sender_id: 'wu' }];
  await change(chat('unopened', 3), chat('own', 4, own), chat('blocked', 5, blocked), chat('c1', 6));
  await arrive(row('end', 7));
  await expect.poll(() => handed.at(-1)).toBe('end');
  expect(handed.slice(1, -1)).toEqual(['unopened 2026-07-15T02:00:03.000000']);
});
