import type { SyncStatus } from '@powersync/common';
import { clockIsFastBy } from './clock-is-fast';
import type { DeviceTroublesStore } from './device-troubles';
import type { WorkspaceDatabase } from './local-workspace-store';

/**
 * Must be called with each database that was opened. All windows get the same status, so each of them can show the
 * problem.
 */
export function followTroublesOf(database: WorkspaceDatabase, troubles: DeviceTroublesStore): void {
  troubles.setState({ storageFailedAt: null });
  database.registerListener({
    statusChanged({ lastSyncedAt, dataFlowStatus: { downloadError } }: SyncStatus) {
      const { storageFailedAt, clockIsFastBy: before } = troubles.getState();
      const now = clockIsFastBy(downloadError);
      if (now !== before) troubles.setState({ clockIsFastBy: now });
      // A sync ends with a write, so a later sync means that writing works again.
      if (storageFailedAt !== null && lastSyncedAt && lastSyncedAt.getTime() > storageFailedAt)
        troubles.setState({ storageFailedAt: null });
    },
  });
}
