import { hasWebDatabaseFile } from './has-web-database-file';

/**
 * Deletes a database by its file name, under which the browser stores it in IndexedDB. Never fails and does not wait
 * for other pages: a file that is in use is deleted when it is closed.
 */
export async function deleteWebDatabaseFile(
  name: string,
  storage: () => IDBFactory | undefined = () => globalThis.indexedDB,
): Promise<void> {
  try {
    const factory = storage();
    if (!factory || !(await hasWebDatabaseFile(name, factory))) return;
    await new Promise<void>((resolve, reject) => {
      const request = factory.deleteDatabase(name);
      request.onsuccess = () => resolve();
      request.onblocked = () => resolve();
      request.onerror = () => reject(request.error ?? new Error('The deletion failed.'));
    });
  } catch (error) {
    console.warn(`[sync] the database file ${name} was not deleted:`, error);
  }
}
