/**
 * Whether a sync has ended since the given time. The sync stores times in whole seconds, so one that ended in the
 * same second counts.
 */
export function syncedSince(lastSyncedAt: Date | null | undefined, since: Date | null | undefined): boolean {
  if (!lastSyncedAt || !since) return false;
  return lastSyncedAt.getTime() >= Math.floor(since.getTime() / 1000) * 1000;
}
