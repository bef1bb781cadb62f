// @ts-expect-error The package's types lack this class.
import { IDBContext } from '@journeyapps/wa-sqlite/src/examples/IDBBatchAtomicVFS.js';
import { RawSqliteConnection } from '../../../../../node_modules/@powersync/web/lib/db/adapters/wa-sqlite/RawSqliteConnection.js';

/**
 * Calls back when the database cannot go on: once IndexedDB has refused a write, as when the disk is full, the layer
 * below SQLite refuses everything, also after there is room again. The same holds once SQLite itself has crashed.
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

  const { executeRaw } = RawSqliteConnection.prototype;
  RawSqliteConnection.prototype.executeRaw = async function (...given) {
    try {
      return await executeRaw.apply(this, given);
    } catch (error) {
      if (error instanceof WebAssembly.RuntimeError) failed(error);
      throw error;
    }
  };
}
