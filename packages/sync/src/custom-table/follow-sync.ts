import type { LocalWorkspaceStore, WorkspaceDatabase } from '../local-workspace-store/local-workspace-store';
import { syncedSince } from '../local-workspace-store/synced-since';

export interface SyncTrust {
  /** Returns whether the device has received all changes from the site. */
  trusted(): boolean;
  /** Calls the listener each time that `trusted` becomes true. Returns the function that unsubscribes it. */
  onTrusted(listener: () => void): () => void;
}

/**
 * The device is only up to date when a sync has ended since the connection began. The last sync before the connection
 * was lost does not count, because later changes may be missing.
 */
export function followSync(
  store: Pick<LocalWorkspaceStore, 'connectedAt'>,
  database: Pick<WorkspaceDatabase, 'currentStatus' | 'registerListener'>,
): SyncTrust {
  const listeners = new Set<() => void>();
  let lastSyncBeforeLoss = database.currentStatus.connected
    ? undefined
    : database.currentStatus.lastSyncedAt?.getTime();

  const trusted = () => {
    const { connected, lastSyncedAt } = database.currentStatus;
    return (
      connected &&
      syncedSince(lastSyncedAt, store.connectedAt()) &&
      lastSyncedAt?.getTime() !== lastSyncBeforeLoss
    );
  };

  let last = trusted();
  database.registerListener({
    statusChanged(status) {
      if (!status.connected) lastSyncBeforeLoss = status.lastSyncedAt?.getTime();
      const before = last;
      last = trusted();
      if (last && !before) for (const listener of [...listeners]) listener();
    },
  });

  return {
    trusted,
    onTrusted(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}
