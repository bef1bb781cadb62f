/*
 * Reads through the chat reader on a test store, and checks that a row filled in with `created_at`
 * comes back as `createdAt`.
 */
import { createTestStore, fillSynced } from '@velmora/test-kit/local-store';
import { afterAll, expect, test } from 'vitest';
import { createLocalChatStore } from './local-chat-reader';

const store = createTestStore();
const chat = createLocalChatStore({ workspaceStore: store });
afterAll(() => store.clearAndClose());

test('the query builder takes and returns names such as createdAt, even after the database was created again', async () => {
  expect(() => chat.queryBuilder()).toThrow('not ready');
  expect(chat.powerSync()).toBeNull();

  // The second round gets a new database object, so `openLocal` must wrap it again. A builder kept
  // from the first round would query the closed one.
  for (const round of ['first', 'second']) {
    const database = await chat.openLocal();
    await fillSynced(database, 'chat_messages', [{ id: round, created_at: '2026-07-15T02:00:00.000Z' }]);
    const rows = await chat.queryBuilder().selectFrom('chatMessages').select(['id', 'createdAt']).execute();
    expect(rows).toEqual([{ id: round, createdAt: '2026-07-15T02:00:00.000Z' }]);
    await store.clearAndClose();
    expect(chat.powerSync()).toBeNull();
  }
});
