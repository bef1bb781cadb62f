// @ts-expect-error The package has types for its older builds alone.
import createSqlite from '@journeyapps/wa-sqlite/dist/wa-sqlite-jspi.mjs';
import { IDBBatchAtomicVFS } from '@journeyapps/wa-sqlite/src/examples/IDBBatchAtomicVFS.js';
import { RawSqliteConnection } from '../../../../../node_modules/@powersync/web/lib/db/adapters/wa-sqlite/RawSqliteConnection.js';

/**
 * The sync client takes a build of SQLite that waits for IndexedDB by means of its own, which makes it twice as large
 * and everything a third slower. Browsers that can wait for a promise themselves get the other build.
 */
export function takeQuickerSqlite(): void {
  if (!('Suspending' in WebAssembly)) return;
  RawSqliteConnection.prototype.init = async function () {
    const sqlite = await createSqlite();
    // @ts-expect-error The package's types lack `create`.
    const files = await IDBBatchAtomicVFS.create(this.options.filename, sqlite, { lockPolicy: 'exclusive' });
    await this.initWithModule(sqlite, files);
  };
}
