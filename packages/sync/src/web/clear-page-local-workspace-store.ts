import { stopPageRowBodyCache } from './page-row-body-cache';

/**
 * Empties the page's store when the device is cleared. What could still write into it is stopped first, for
 * good. Never fails: the rest of the clearing must go on.
 */
export async function clearPageLocalWorkspaceStore(): Promise<void> {
  try {
    stopPageRowBodyCache();
    const { pageLocalWorkspaceStore } = await import('./page-local-workspace-store');
    await pageLocalWorkspaceStore.clear();
  } catch (error) {
    console.warn('[sync] the Local Workspace Store clear failed:', error);
  }
}
