import type { LocalWorkspaceStore, WorkspaceDatabase } from '../local-workspace-store/local-workspace-store';
import { syncedSince } from '../local-workspace-store/synced-since';

export interface SyncTrust {
  /** Whether everything that changed at the site until now can be told from the device. */
  trusted(): boolean;
  /** The listener is called each time trust begins. The answer takes it off. */
  onTrusted(listener: () => void): () => void;
}

/**
 * A device can tell what changed at the site only from a sync that ended since the connection began, and
 * not from the one it held when the line was last down.
 */
export function followSync(
  store: Pick<LocalWorkspaceStore, 'connectedAt'>,
  database: Pick<WorkspaceDatabase, 'currentStatus' | 'registerListener'>,
): SyncTrust {
  const listeners = new Set<() => void>();
  let downSync = database.currentStatus.connected
    ? undefined
    : database.currentStatus.lastSyncedAt?.getTime();

  const trusted = () => {
    const { connected, lastSyncedAt } = database.currentStatus;
    return (
      connected && syncedSince(lastSyncedAt, store.connectedAt()) && lastSyncedAt?.getTime() !== downSync
    );
  };

  let last = trusted();
  database.registerListener({
    statusChanged(status) {
      if (!status.connected) downSync = status.lastSyncedAt?.getTime();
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
