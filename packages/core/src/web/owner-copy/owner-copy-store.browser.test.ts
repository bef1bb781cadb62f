/*
 * Tests the stored copies against a real IndexedDB, with a clock that the tests move by hand. Each
 * call of `copyOf` makes a new store object with its own connection, so the objects share only the
 * database and this page's count of clears. The last test works on the database itself and deletes
 * it.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { createOwnerCopyStore } from './owner-copy-store';
import { answerOf, createWebClientDatabase, WEB_CLIENT_DATABASE } from './web-client-database';

let clock = 1000;
const now = () => clock;
const copyOf = (key?: string) => createOwnerCopyStore('chat-config', key, createWebClientDatabase(), now);

beforeEach(async () => {
  // The clear stores the current time, and a write that begins at that same time is refused. The
  // second step therefore lets the writes of the test begin after the clear.
  clock += 1000;
  await Promise.all([copyOf().clear(), copyOf('this-computer').clear()]);
  clock += 1000;
});

/** Clears the copy like another tab would, without this page's counter noticing. */
async function clearInAnotherTab(key: string, at = clock) {
  const database = await createWebClientDatabase().open();
  const store = database.transaction('chat-config', 'readwrite').objectStore('chat-config');
  store.put(at, `${key}:cleared-at`);
  await answerOf(store.delete(key));
  database.close();
}

test('a store can have several copies, and each is cleared separately', async () => {
  await copyOf().beginWrite('lin')({ models: ['a'] });
  await copyOf('this-computer').beginWrite('lin')('7');
  await copyOf('this-computer').clear();
  expect([await copyOf().read('lin'), await copyOf('this-computer').read('lin')]).toEqual([
    { models: ['a'] },
    null,
  ]);
});

test('a clear in another tab cancels writes that began before it or in the same millisecond', async () => {
  // The write begins and the clear happens at the same clock value. Equal times count as cleared,
  // since their order cannot be known.
  const write = copyOf().beginWrite('lin');
  await clearInAnotherTab('current');
  await expect(write('data')).rejects.toThrow(
    'The kept chat-config/current was cleared, maybe in another tab, after this write began.',
  );
  expect(await copyOf().read('lin')).toBeNull();

  clock += 1;
  await copyOf().beginWrite('lin')('new');
  expect(await copyOf().read('lin')).toBe('new');
});

test('if the clock is set back, only one write is lost', async () => {
  // The stored clear lies 60 seconds ahead. The first write fails but sets that time back to the
  // present, so a write that begins one millisecond later is accepted.
  await clearInAnotherTab('current', clock + 60_000);
  await expect(copyOf().beginWrite('lin')('first')).rejects.toThrow('was cleared');
  clock += 1;
  await copyOf().beginWrite('lin')('second');
  expect(await copyOf().read('lin')).toBe('second');
});

test('a tab closes its database when another tab must delete or upgrade it, and opening a database that stays blocked rejects', async () => {
  const database = createWebClientDatabase();
  const first = await database.open();
  expect(await database.open()).toBe(first);
  const deletion = indexedDB.deleteDatabase(WEB_CLIENT_DATABASE);
  await answerOf(deletion);

  // This connection has an older version and does not close itself on `versionchange`, so every
  // upgrade has to wait for it.
  const older = indexedDB.open(WEB_CLIENT_DATABASE, 3);
  const held = await answerOf(older);
  // The first attempt gets the `blocked` event. The next two, one of them from a new object, are
  // refused at once because the block is remembered for the browser's factory.
  for (const asking of [database, database, createWebClientDatabase()]) {
    await expect(asking.open()).rejects.toMatchObject({ name: 'WebClientDatabaseBlocked' });
  }
  // Closing lets the waiting open finish, and its late connection is closed again. Until then
  // `open` still rejects, so it is tried repeatedly.
  held.close();
  const again = await vi.waitFor(() => database.open(), { timeout: 30_000 });
  expect([...again.objectStoreNames].sort()).toEqual(['chat-config', 'sign-in-mark', 'start-up', 'tokens']);
  again.close();
});
