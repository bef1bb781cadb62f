import { AbstractStreamingSyncImplementation, type SqliteBucketStorage } from '@powersync/shared-internals';
import { doublingWaitMs } from '@velmora/core/time/doubling-wait';

/** The sync service's error code for a device with too many subscriptions. */
const TOO_MANY_STREAMS = 'PSYNC_S2001';

/** The maximum pause. The rest of the program also notices within this time that the site is available again. */
const LONGEST_PAUSE_MS = 15_000;

/** Unsubscribes conversations and pages, the oldest subscriptions first. What is open now has the newest ones. */
const END_OLDEST_SUBSCRIPTIONS = `
  UPDATE ps_stream_subscriptions SET ttl = NULL WHERE id IN (
    SELECT id FROM ps_stream_subscriptions WHERE ttl IS NOT NULL AND local_params <> 'null'
    ORDER BY expires_at - ttl * 1000000, id LIMIT 200
  )`;

type SyncStatus = AbstractStreamingSyncImplementation['syncStatus'];

/** The methods that the client's loop calls between two tries. The client's types do not export them. */
interface SyncLoop {
  options: { adapter: SqliteBucketStorage };
  syncStatus: SyncStatus;
  delayRetry(signal: AbortSignal, ms: number, isReconnect?: boolean): Promise<void>;
  updateSyncStatus(core: SyncStatus['core'], state?: unknown): void;
}

/**
 * By default, the sync client tries again every two seconds during an outage, and requests a token each time. This
 * doubles each further pause until the sync connects. A device that comes online tries at once.
 */
export function spaceOutRetries(): void {
  const loop = AbstractStreamingSyncImplementation.prototype as unknown as SyncLoop;
  const { delayRetry, updateSyncStatus } = loop;
  const failures = new WeakMap<SyncLoop, number>();

  loop.updateSyncStatus = function (core, state) {
    if (core?.connected) failures.delete(this);
    updateSyncStatus.call(this, core, state);
  };

  loop.delayRetry = async function (signal, ms, isReconnect) {
    if (!isReconnect) return delayRetry.call(this, signal, ms);
    const inARow = (failures.get(this) ?? 0) + 1;
    failures.set(this, inARow);
    if (this.syncStatus.downloadError?.message.includes(TOO_MANY_STREAMS)) {
      await this.options.adapter.writeTransaction((transaction) =>
        transaction.execute(END_OLDEST_SUBSCRIPTIONS),
      );
    }
    const online = new AbortController();
    self.addEventListener('online', () => online.abort(), { signal: online.signal });
    await delayRetry.call(
      this,
      AbortSignal.any([signal, online.signal]),
      Math.min(doublingWaitMs(inARow), LONGEST_PAUSE_MS),
      true,
    );
    online.abort();
  };
}
