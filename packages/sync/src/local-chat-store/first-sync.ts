import type { WorkspaceDatabase } from '../local-workspace-store/local-workspace-store';

type SyncedDatabase = Pick<WorkspaceDatabase, 'currentStatus' | 'registerListener'>;

/** Until all rows were synced once to this device, an empty table does not mean that there are none. */
export const hasSyncedOnce = (database: SyncedDatabase | null): boolean =>
  database?.currentStatus.hasSynced === true;

/**
 * Calls back at the end of the first sync, unless it has already ended. After a damaged file was emptied, there is
 * another first sync. Returns the function that cancels this.
 */
export function onFirstSync(database: SyncedDatabase, callBack: () => void): () => void {
  let hadSynced = hasSyncedOnce(database);
  return database.registerListener({
    statusChanged() {
      const before = hadSynced;
      hadSynced = hasSyncedOnce(database);
      if (hadSynced && !before) callBack();
    },
  });
}
