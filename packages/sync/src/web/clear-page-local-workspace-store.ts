import { systemTimers } from '@velmora/core/time/timers';
import { withinTime } from '@velmora/core/time/within-time';
import { LOCAL_WORKSPACE_DATABASE_FILE } from '../local-workspace-store/database-files';
import { deleteWebDatabaseFile } from './delete-web-database-file';
import { stopPageKeptViews } from './page-kept-views';
import { stopPageRowBodyCache } from './page-row-body-cache';

/** Shorter than the device clearing waits for this step. */
const CLEAR_LIMIT_MS = 10_000;

/**
 * Empties the page's store when the device is cleared. What could still write into it is stopped first, for
 * good. A store that cannot be emptied loses its file instead. Never fails: the rest of the clearing must go on.
 */
export async function clearPageLocalWorkspaceStore(): Promise<void> {
  try {
    stopPageKeptViews();
    stopPageRowBodyCache();
    const { pageLocalWorkspaceStore } = await import('./page-local-workspace-store');
    await withinTime(() => pageLocalWorkspaceStore.clear(), CLEAR_LIMIT_MS, systemTimers);
  } catch (error) {
    console.warn('[sync] the Local Workspace Store clear failed:', error);
    await deleteWebDatabaseFile(LOCAL_WORKSPACE_DATABASE_FILE);
  }
}
