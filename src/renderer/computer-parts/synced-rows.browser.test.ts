/*
 * Checks against a real local database that a watcher is not told of zero rows when the tables
 * were emptied for a new sync.
 */
import { openDevice } from '@velmora/test-kit/site/open-device';
import { expect, onTestFinished, test } from 'vitest';
import { createSyncedRows } from './synced-rows';

test('rows do not count as deleted while the sync is still filling the emptied tables', async () => {
  const device = await openDevice({ data: { work_folders: [{ id: 'shop', user_id: 'lin' }] } });
  const counts: number[] = [];
  const heard: number[] = [];
  const { watchRows } = createSyncedRows({
    loadStore: async () => device.localChatStore,
    tables: ['work_folders'],
    async read(queries) {
      const rows = await queries.selectFrom('workFolders').select('id').execute();
      // Counts each read, while `heard` counts only what was passed on to the listener.
      counts.push(rows.length);
      return rows;
    },
    failureLine: 'The rows were not read.',
  });
  onTestFinished(watchRows((rows) => void heard.push(rows.length)));
  await device.localChatStore.openLocal();
  await device.connect();
  await expect.poll(() => heard.at(-1)).toBe(1);

  const database = await device.localChatStore.openLocal();
  await database.disconnectAndClear();
  // Without this wait, the last check could pass before the empty tables were read at all.
  await expect.poll(() => counts.at(-1)).toBe(0);
  // One more round trip to the database gives a wrongly reported empty list time to arrive.
  await database.getAll('SELECT 1');
  expect(heard.at(-1)).toBe(1);
});
