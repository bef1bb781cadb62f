import type { SyncStatus } from '@powersync/common';

interface CoreStatus {
  core?: { streams?: { name: string; parameters: unknown; last_synced_at: number | null }[] } | null;
}

/**
 * Returns when one stream was last synced. The status itself returns an invalid date, because it interprets
 * microseconds as seconds.
 */
export function streamSyncedAt(
  status: SyncStatus,
  name: string,
  parameters: Record<string, unknown> | null = null,
): Date | undefined {
  const wanted = JSON.stringify(parameters);
  const stream = (status as CoreStatus).core?.streams?.find(
    (each) => each.name === name && JSON.stringify(each.parameters ?? null) === wanted,
  );
  return stream?.last_synced_at == null ? undefined : new Date(stream.last_synced_at / 1000);
}
