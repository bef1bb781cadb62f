import type { WorkspaceDatabase } from '../local-workspace-store/local-workspace-store';

type SyncedDatabase = Pick<WorkspaceDatabase, 'currentStatus' | 'registerListener'>;

/** Until the site's rows have once come whole to this device, an empty table does not mean that there are none. */
export const hasSyncedOnce = (database: SyncedDatabase | null): boolean =>
  database?.currentStatus.hasSynced === true;

/**
 * Calls back at the end of the first sync, unless it is over already. After a damaged file was emptied, there is another
 * one. The returned function ends the wait.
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
