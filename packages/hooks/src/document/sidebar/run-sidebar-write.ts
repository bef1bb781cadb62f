import { logError } from '@velmora/core/http/log-error';

/** Starts a write without waiting for it. A refusal is only logged, because the tree shows what is synced. */
export function runSidebarWrite(write: () => Promise<unknown>): void {
  write().catch((error) => logError('[document] a write of the sidebar failed:', error));
}
