/*
 * Runs the conversation list store on a local test database and triggers its two reads by hand, in
 * the less usual order. The stub given as the sync client only collects change callbacks, so a
 * write alone causes no new read. Assertions poll the list, because the reads are asynchronous.
 */
import { USER_PARTICIPANT_TYPE } from '@velmora/core/conversation/sender-types';
import { createLocalChatStore, type LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { createTestStore, fillSynced } from '@velmora/test-kit/local-store';
import { expect, onTestFinished, test } from 'vitest';
import { createConversationListStore } from './conversation-list-store';

test('a deleted conversation leaves the list, also if all rows are read before the first ones', async () => {
  const store = createTestStore();
  const onDevice = createLocalChatStore({ workspaceStore: store });
  const database = await onDevice.openLocal();
  const sync = async (id: string, deleted_at: string | null = null) => {
    await fillSynced(database, 'chat_conversations', [{ id, type: 'internal', deleted_at }]);
    await fillSynced(database, 'chat_conversation_participants', [
      {
        id: `lin in ${id}`,
        conversation_id: id,
        participant_type: USER_PARTICIPANT_TYPE,
        participant_id: 'lin',
      },
    ]);
  };

  const readAgain: (() => void)[] = [];
  const watched = {
    currentStatus: { hasSynced: true },
    registerListener: () => () => {},
    onChange: ({ onChange }: { onChange(): void }) => {
      readAgain.push(onChange);
      return () => {};
    },
  };
  const reader = {
    queryBuilder: onDevice.queryBuilder,
    powerSync: () => watched,
  } as unknown as LocalChatReader;
  const list = createConversationListStore({ currentUserId: 'lin' });
  onTestFinished(async () => {
    list.getState().dispose();
    await store.clearAndClose();
  });
  const listed = () => list.getState().conversations.map(({ id }) => id);

  await sync('deleted');
  list.getState().start(reader);
  await expect.poll(listed).toEqual(['deleted']);
  // The full read waits for the first rows and then sets `isKnown`, so both opening reads are over
  // before the data changes below.
  await expect.poll(() => list.getState().isKnown).toBe(true);

  await sync('deleted', '2026-07-15T00:00:00Z');
  await sync('new');
  const [readFirst, readAll] = readAgain;
  // The first rows still hold 'deleted' now, and the store puts them before the full read's rows,
  // so the list has both ids until `readFirst` runs.
  readAll!();
  await expect.poll(listed).toContain('new');
  readFirst!();
  await expect.poll(listed).toEqual(['new']);
});
