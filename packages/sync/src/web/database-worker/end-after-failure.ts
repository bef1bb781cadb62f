// @ts-expect-error The package's types lack this class.
import { IDBContext } from '@journeyapps/wa-sqlite/src/examples/IDBBatchAtomicVFS.js';
import { RawSqliteConnection } from '../../../../../node_modules/@powersync/web/lib/db/adapters/wa-sqlite/RawSqliteConnection.js';

/** The file of the database is damaged, and has been emptied. */
export class FileWasDamaged extends Error {
  override readonly name = 'FileWasDamaged';
}

/** What SQLite says of such a file. Other errors have the word "malformed" too. */
const DAMAGED = /disk image is malformed|file is not a database/;

/**
 * Calls back when the database cannot go on: once IndexedDB has refused a write, as when the disk is full, the layer
 * below SQLite refuses everything, also after there is room again. The same holds once SQLite itself has crashed, and
 * for a damaged file, which is emptied first: all that it held comes anew from the site.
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
  const judged = async <Answer>(connection: RawSqliteConnection, run: () => Promise<Answer>) => {
    try {
      return await run();
    } catch (error) {
      if (error instanceof WebAssembly.RuntimeError) failed(error);
      if (!(error instanceof Error) || !DAMAGED.test(error.message)) throw error;
      await emptyFile(connection.options.filename).catch((cause: unknown) =>
        console.warn('[sync] the damaged local database was not emptied:', cause),
      );
      failed(new FileWasDamaged(error.message));
      // Whoever asked hears of the worker's end, and asks the next one.
      return new Promise<Answer>(() => {});
    }
  };
  RawSqliteConnection.prototype.executeRaw = function (...given) {
    return judged(this, () => executeRaw.apply(this, given));
  };
  RawSqliteConnection.prototype.executeBatch = function (...given) {
    return judged(this, () => executeBatch.apply(this, given));
  };
}

/** It cannot be deleted while any worker has it open. */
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
