/** Starts a write that nobody waits for. A refusal is only logged: the tree shows whatever the sync brings. */
export function runSidebarWrite(write: () => Promise<unknown>): void {
  write().catch((error) => console.error('[document] a write of the sidebar failed:', error));
}
