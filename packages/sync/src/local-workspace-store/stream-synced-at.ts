import type { SyncStatus } from '@powersync/common';

interface CoreStatus {
  core?: { streams?: { name: string; parameters: unknown; last_synced_at: number | null }[] } | null;
}

/**
 * When one stream last synced. The status itself answers an invalid date here: its core counts in
 * microseconds, and it reads them as seconds.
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
