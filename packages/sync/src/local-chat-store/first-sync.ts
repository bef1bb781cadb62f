import type { WorkspaceDatabase } from '../local-workspace-store/local-workspace-store';

type SyncedDatabase = Pick<WorkspaceDatabase, 'currentStatus' | 'waitForFirstSync'>;

/** Until the site's rows have once come whole to this device, an empty table does not mean that there are none. */
export const hasSyncedOnce = (database: SyncedDatabase | null): boolean =>
  database?.currentStatus.hasSynced === true;

/** Calls back at the end of the first sync, unless it is over already. The returned function ends the wait. */
export function onFirstSync(database: SyncedDatabase, callBack: () => void): () => void {
  const stop = new AbortController();
  if (!hasSyncedOnce(database)) {
    void database.waitForFirstSync(stop.signal).then(() => {
      if (!stop.signal.aborted) callBack();
    });
  }
  return () => stop.abort();
}
