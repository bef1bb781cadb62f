import {
  LogLevels,
  WASQLiteOpenFactory,
  WASQLiteVFS,
  type PowerSyncLogger,
  type Schema,
  type WebDBAdapter,
} from '@powersync/web';
import { systemTimers } from '@velmora/core/time/timers';
import type { WorkspaceDatabase } from '../local-workspace-store/local-workspace-store';
import { connectToDatabaseWorker } from './database-worker/connect-to-database-worker';
import { ReopeningAdapter } from './database-worker/reopening-adapter';
import { ReopeningDatabase } from './database-worker/reopening-database';

/**
 * The faster file systems do not work in a shared worker, which is needed so that all windows use the same database.
 * The large cache partly makes up for it: a first sync takes half the time.
 */
const FILE_SYSTEM = { vfs: WASQLiteVFS.IDBBatchAtomicVFS, cacheSizeKb: 300_000 };

/**
 * A lost connection is not an error of the program, and the client tries again by itself, so it is only logged as a
 * warning.
 */
const LOGGER: PowerSyncLogger = {
  log({ level, message, error }) {
    if (level >= LogLevels.warn) console.warn(`[sync] ${message}`, ...(error === undefined ? [] : [error]));
  },
};

export interface WebDatabaseBuilderParts {
  /** Called when an open database could not write. */
  storageFailed(): void;
}

/** Creates databases in a worker that all pages of the origin share, with one sync connection for all of them. */
export function webDatabaseBuilder({ storageFailed }: WebDatabaseBuilderParts) {
  return ({ schema, dbFilename }: { schema: Schema; dbFilename: string }): WorkspaceDatabase => {
    const database = {
      ...FILE_SYSTEM,
      dbFilename,
      useWebWorker: true,
      enableMultiTabs: true,
      databaseWorkerLogLevel: LogLevels.warn,
    };
    let worker: SharedWorker;
    const opened = new ReopeningAdapter({
      tables: schema.tables.map((table) => table.internalName),
      storageFailed,
      schema: JSON.stringify(schema.toJSON()),
      open(died, waitMs) {
        class OpenFactory extends WASQLiteOpenFactory {
          override async openConnection() {
            if (waitMs > 0) await new Promise<void>((resolve) => systemTimers.after(waitMs, resolve));
            worker = await connectToDatabaseWorker(dbFilename, { died, storageFailed });
            return super.openConnection();
          }
        }
        const open = { ...database, worker: () => worker };
        return new OpenFactory({ logger: LOGGER, open }).openDB() as WebDBAdapter;
      },
    });
    // If the client gets an adapter it opens nothing itself, but it still reads `enableMultiTabs` of `database`.
    return new ReopeningDatabase({
      opened,
      database,
      schema,
      logger: LOGGER,
      sync: { logLevel: LogLevels.warn, worker: () => worker },
    });
  };
}
