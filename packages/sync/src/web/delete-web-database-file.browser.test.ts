/*
 * Runs the deletion against the browser's real IndexedDB, one step after another on the same file
 * name: absent, present and closed, still open, and finally a storage that throws. The steps
 * depend on their order, as each starts from what the one before has left.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { deleteWebDatabaseFile } from './delete-web-database-file';

const NAME = 'a-former-file.db';
afterEach(() => vi.restoreAllMocks());

const openFile = () =>
  new Promise<IDBDatabase>((resolve, reject) => {
    const request = indexedDB.open(NAME);
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error!);
  });
const isThere = async () => (await indexedDB.databases()).some(({ name }) => name === NAME);

test('a file is deleted at once, or when the page that uses it closes it, and a refusal is only logged', async () => {
  await deleteWebDatabaseFile(NAME);
  (await openFile()).close();
  expect(await isThere()).toBe(true);
  await deleteWebDatabaseFile(NAME);
  expect(await isThere()).toBe(false);

  // The open connection blocks the deletion, which still returns. Closing it lets the browser
  // finish, hence the poll.
  const holder = await openFile();
  await deleteWebDatabaseFile(NAME);
  holder.close();
  await expect.poll(() => isThere()).toBe(false);

  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  await deleteWebDatabaseFile(NAME, () => {
    throw new DOMException('denied', 'SecurityError');
  });
  expect(warn).toHaveBeenCalledWith(`[sync] the database file ${NAME} was not deleted:`, expect.anything());
});
