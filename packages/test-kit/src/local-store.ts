import { PowerSyncDatabase, WASQLiteVFS, type Schema } from '@powersync/web';
import { createLocalWorkspaceStore } from '@velmora/sync/local-workspace-store/create-local-workspace-store';
import type {
  LocalWorkspaceStore,
  WorkspaceDatabase,
} from '@velmora/sync/local-workspace-store/local-workspace-store';
import type { WorkspaceRows } from '@velmora/sync/local-workspace-store/workspace-schema';

/**
 * A real store in the test's own page, kept in memory and with no sync behind it. Open it once for a file and
 * empty it between tests.
 */
export function createTestStore(): LocalWorkspaceStore {
  const notConnected = () => {
    throw new Error('This store has no site.');
  };
  return createLocalWorkspaceStore({
    build: buildMemoryDatabase,
    request: notConnected,
    tokens: notConnected,
    tokenEndpoint: notConnected,
  });
}

export function buildMemoryDatabase({ schema }: { schema: Schema }): WorkspaceDatabase {
  return new PowerSyncDatabase({
    schema,
    // The library would warn that there is no worker.
    logger: { log() {} },
    database: {
      dbFilename: `${crypto.randomUUID()}.db`,
      vfs: WASQLiteVFS.InMemoryVfs,
      useWebWorker: false,
      enableMultiTabs: false,
    },
  });
}

/** Puts rows into a synced table as the sync would: a plain write would wait for an upload that never comes. */
export async function fillSynced<Name extends keyof WorkspaceRows>(
  database: WorkspaceDatabase,
  table: Name,
  rows: (Partial<WorkspaceRows[Name]> & { id: string })[],
): Promise<void> {
  await database.writeTransaction(async (transaction) => {
    for (const row of rows)
      await transaction.execute(`INSERT OR REPLACE INTO ps_data__${table} (id, data) VALUES (?, ?)`, [
        row.id,
        JSON.stringify({ ...row, id: undefined }),
      ]);
  });
}
