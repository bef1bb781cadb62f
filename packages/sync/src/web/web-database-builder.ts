import { LogLevels, PowerSyncDatabase, WASQLiteVFS, type Schema } from '@powersync/web';
import type { WorkspaceDatabase } from '../local-workspace-store/local-workspace-store';

/**
 * The faster file systems refuse a shared worker, and with it the one database that all windows read.
 * The large cache makes up for some of that: a first sync takes half the time.
 */
const FILE_SYSTEM = { vfs: WASQLiteVFS.IDBBatchAtomicVFS, cacheSizeKb: 300_000 };

/**
 * Builds databases in a worker that every page of the origin shares, with one sync connection for them all.
 * Without the worker the database stays on the page's own thread.
 */
export function webLocalChatDatabaseBuilder({ useWebWorker }: { useWebWorker: boolean }) {
  return ({ schema, dbFilename }: { schema: Schema; dbFilename: string }): WorkspaceDatabase =>
    new PowerSyncDatabase({
      schema,
      database: {
        ...FILE_SYSTEM,
        dbFilename,
        useWebWorker,
        enableMultiTabs: useWebWorker,
        databaseWorkerLogLevel: LogLevels.warn,
      },
      sync: { logLevel: LogLevels.warn },
    });
}
