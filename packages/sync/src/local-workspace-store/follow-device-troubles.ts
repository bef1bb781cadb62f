import type { SyncStatus } from '@powersync/common';
import { clockIsFastBy } from './clock-is-fast';
import type { DeviceTroublesStore } from './device-troubles';
import type { WorkspaceDatabase } from './local-workspace-store';

/** Call it with each database that has opened. Its status is the same in all windows, so each of them tells its person. */
export function followTroublesOf(database: WorkspaceDatabase, troubles: DeviceTroublesStore): void {
  troubles.setState({ storageFailedAt: null });
  database.registerListener({
    statusChanged({ lastSyncedAt, dataFlowStatus: { downloadError } }: SyncStatus) {
      const { storageFailedAt, clockIsFastBy: before } = troubles.getState();
      const now = clockIsFastBy(downloadError);
      if (now !== before) troubles.setState({ clockIsFastBy: now });
      // A sync ends with a write.
      if (storageFailedAt !== null && lastSyncedAt && lastSyncedAt.getTime() > storageFailedAt)
        troubles.setState({ storageFailedAt: null });
    },
  });
}
