import { systemTimers } from '@velmora/core/time/timers';
import { withinTime } from '@velmora/core/time/within-time';
import { LOCAL_WORKSPACE_DATABASE_FILE } from '../local-workspace-store/database-files';
import { deleteWebDatabaseFile } from './delete-web-database-file';
import { stopPageKeptViews } from './page-kept-views';
import { stopPageRowBodyCache } from './page-row-body-cache';

/** Must be shorter than the time that the clearing of the device allows for this step. */
const CLEAR_LIMIT_MS = 10_000;

/**
 * Clears the page's store when the device is cleared. Everything that could still write into it is first stopped
 * permanently. If the store cannot be cleared, its file is deleted. Never fails, because the rest of the clearing
 * must continue.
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
