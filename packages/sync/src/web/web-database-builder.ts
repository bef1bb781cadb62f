import { LogLevels, PowerSyncDatabase, WASQLiteVFS, type PowerSyncLogger, type Schema } from '@powersync/web';
import type { WorkspaceDatabase } from '../local-workspace-store/local-workspace-store';

/**
 * The faster file systems refuse a shared worker, and with it the one database that all windows read.
 * The large cache makes up for some of that: a first sync takes half the time.
 */
const FILE_SYSTEM = { vfs: WASQLiteVFS.IDBBatchAtomicVFS, cacheSizeKb: 300_000 };

/** A line that is down is no fault of the program, and the client tries again by itself: it only warns. */
const LOGGER: PowerSyncLogger = {
  log({ level, message, error }) {
    if (level >= LogLevels.warn) console.warn(`[sync] ${message}`, ...(error === undefined ? [] : [error]));
  },
};

/**
 * Builds databases in a worker that every page of the origin shares, with one sync connection for them all.
 * Without the worker the database stays on the page's own thread.
 */
export function webLocalChatDatabaseBuilder({ useWebWorker }: { useWebWorker: boolean }) {
  return ({ schema, dbFilename }: { schema: Schema; dbFilename: string }): WorkspaceDatabase =>
    new PowerSyncDatabase({
      schema,
      logger: LOGGER,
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
