import { AbstractStreamingSyncImplementation, type SqliteBucketStorage } from '@powersync/shared-internals';
import { doublingWaitMs } from '@velmora/core/time/doubling-wait';

/** How the sync service refuses a device that holds more subscriptions than it takes. */
const TOO_MANY_STREAMS = 'PSYNC_S2001';

/** A site that is back is noticed by the rest of the program within the same time. */
const LONGEST_PAUSE_MS = 15_000;

/** Those of single conversations and pages, by when they were last subscribed. What is open now is the newest. */
const LET_OLDEST_GO = `
  UPDATE ps_stream_subscriptions SET ttl = NULL WHERE id IN (
    SELECT id FROM ps_stream_subscriptions WHERE ttl IS NOT NULL AND local_params <> 'null'
    ORDER BY expires_at - ttl * 1000000, id LIMIT 200
  )`;

type SyncStatus = AbstractStreamingSyncImplementation['syncStatus'];

/** What the client's loop calls between two tries. Its types keep these to themselves. */
interface SyncLoop {
  options: { adapter: SqliteBucketStorage };
  syncStatus: SyncStatus;
  delayRetry(signal: AbortSignal, ms: number, isReconnect?: boolean): Promise<void>;
  updateSyncStatus(core: SyncStatus['core'], state?: unknown): void;
}

/**
 * The sync client tries again every two seconds, for as long as an outage lasts, and asks for a token each time. Here
 * each further pause is twice as long, until it connects or the device comes online.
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
      await this.options.adapter.writeTransaction((transaction) => transaction.execute(LET_OLDEST_GO));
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
