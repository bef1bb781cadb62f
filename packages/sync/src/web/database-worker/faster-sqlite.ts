// @ts-expect-error The package has types for its older builds alone.
import createSqlite from '@journeyapps/wa-sqlite/dist/wa-sqlite-jspi.mjs';
import { IDBBatchAtomicVFS } from '@journeyapps/wa-sqlite/src/examples/IDBBatchAtomicVFS.js';
import { RawSqliteConnection } from '../../../../../node_modules/@powersync/web/lib/db/adapters/wa-sqlite/RawSqliteConnection.js';

/**
 * The sync client uses a build of SQLite that can wait for IndexedDB in every browser, which makes it twice as large
 * and a third slower. Browsers in which WebAssembly can wait for a promise get the other build.
 */
export function installFasterSqlite(): void {
  if (!('Suspending' in WebAssembly)) return;
  RawSqliteConnection.prototype.init = async function () {
    const sqlite = await createSqlite();
    // @ts-expect-error The package's types lack `create`.
    const files = await IDBBatchAtomicVFS.create(this.options.filename, sqlite, { lockPolicy: 'exclusive' });
    await this.initWithModule(sqlite, files);
  };
}
