// @ts-expect-error The package's types lack this class.
import { IDBContext } from '@journeyapps/wa-sqlite/src/examples/IDBBatchAtomicVFS.js';
import { RawSqliteConnection } from '../../../../../node_modules/@powersync/web/lib/db/adapters/wa-sqlite/RawSqliteConnection.js';

/** Reported when the database's file was damaged and has been emptied. */
export class FileWasDamaged extends Error {
  override readonly name = 'FileWasDamaged';
}

/** SQLite's messages for a damaged file. Other errors also contain the word "malformed". */
const DAMAGED = /disk image is malformed|file is not a database/;

/**
 * Calls back when the database cannot be used any more. When IndexedDB has refused a write, for example because the
 * disk is full, the layer below SQLite refuses everything, even when there is space again. The same is true after
 * SQLite itself has crashed, and for a damaged file. That file is emptied first, and its data is synced again from
 * the site.
 */
export function onFatalFailure(failed: (error: unknown) => void): void {
  const files = IDBContext.prototype;
  for (const name of ['q', 'sync']) {
    const call = files[name];
    files[name] = function (...given: unknown[]) {
      const done: Promise<unknown> = call.apply(this, given);
      done.catch(failed);
      return done;
    };
  }

  const { executeRaw, executeBatch } = RawSqliteConnection.prototype;
  const withFailureCheck = async <Answer>(connection: RawSqliteConnection, run: () => Promise<Answer>) => {
    try {
      return await run();
    } catch (error) {
      if (error instanceof WebAssembly.RuntimeError) failed(error);
      if (!(error instanceof Error) || !DAMAGED.test(error.message)) throw error;
      await emptyFile(connection.options.filename).catch((cause: unknown) =>
        console.warn('[sync] the damaged local database was not emptied:', cause),
      );
      failed(new FileWasDamaged(error.message));
      // Never settles. The caller notices that the worker has ended, and asks the next one.
      return new Promise<Answer>(() => {});
    }
  };
  RawSqliteConnection.prototype.executeRaw = function (...given) {
    return withFailureCheck(this, () => executeRaw.apply(this, given));
  };
  RawSqliteConnection.prototype.executeBatch = function (...given) {
    return withFailureCheck(this, () => executeBatch.apply(this, given));
  };
}

/** Removes the content of the file. The file itself cannot be deleted while any worker has it open. */
async function emptyFile(name: string): Promise<void> {
  const database = await new Promise<IDBDatabase>((resolve, reject) => {
    const request = indexedDB.open(name);
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
  await new Promise<void>((resolve, reject) => {
    const stores = [...database.objectStoreNames];
    const emptying = database.transaction(stores, 'readwrite');
    for (const store of stores) emptying.objectStore(store).clear();
    emptying.oncomplete = () => resolve();
    emptying.onabort = () => reject(emptying.error);
  });
}
