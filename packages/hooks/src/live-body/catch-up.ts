import { doublingWaitMs } from '@velmora/core/time/doubling-wait';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { type PresenceChannel, SUBSCRIBED_EVENT } from '@velmora/core/web/collab/collab-socket';

export interface CatchUpParts {
  channel: Pick<PresenceChannel, 'listen' | 'stopListening'> | null;
  /** The event of the channel with the updates of other windows. */
  event: string;
  hasGap(): boolean;
  /** Reads all updates from the site and applies them. */
  readAgain(): Promise<void>;
  timers?: Pick<Timers, 'after'>;
}

export interface CatchUp {
  /** Must be called before each attempt to read the updates. */
  loading(): void;
  /**
   * Must be called when the updates are in the document. Applies what has arrived by the channel during the read.
   * `isSynced` means that later updates also arrive by the local database.
   */
  loaded(apply: (payload: string) => void, isSynced?: boolean): void;
  /** Must be called after each update from elsewhere. */
  received(): void;
  /**
   * Must be called when a request has failed, because the channel may be disconnected too, which is only reported
   * later.
   */
  mayHaveMissed(): void;
  /** If updates may be missing, reads them now. Rejects if the site does not respond. */
  now(): Promise<void>;
  stop(): void;
}

/**
 * If some updates depend on missing ones that the site does not have either, they are read this many times, and then
 * only after a reconnect.
 */
const MOST_READS = 5;

/**
 * Reads the updates that did not arrive by the channel, because it was not joined yet or was disconnected. Must be
 * called before the site confirms that the channel is joined.
 */
export function startCatchUp(parts: CatchUpParts): CatchUp {
  const { channel, event, hasGap, timers = systemTimers } = parts;
  const early: string[] = [];
  let stage: 'loading' | 'loaded' | 'stopped' = 'loading';
  let cancelRead: (() => void) | null = null;
  let underWay: Promise<void> | null = null;
  let reads = 0;
  let hasJoined = false;
  /** Whether the site may have updates that have not arrived here. */
  let mayBeMissing = false;
  /** Whether the updates were read before the channel was joined, so that those in between may be missing. */
  let readBeforeJoin = false;

  const keep = ({ payload }: { payload: string }) => void early.push(payload);

  // Waits first, because the same updates may arrive by the local database.
  function readSoon(): void {
    if (!mayBeMissing && !hasGap()) reads = 0;
    else if (stage === 'loaded' && reads < MOST_READS)
      cancelRead ??= timers.after(doublingWaitMs(++reads), () => void read());
  }

  async function read(): Promise<void> {
    try {
      if (mayBeMissing || hasGap()) await readNow();
    } catch (error) {
      console.warn('[collab] the missed updates could not be read', error);
    }
    cancelRead = null;
    readSoon();
  }

  function readNow(): Promise<void> {
    mayBeMissing = false;
    underWay ??= parts
      .readAgain()
      .catch((error: unknown) => {
        mayBeMissing = true;
        throw error;
      })
      .finally(() => (underWay = null));
    return underWay;
  }

  function subscribed(): void {
    mayBeMissing ||= hasJoined || (stage === 'loaded' && readBeforeJoin);
    hasJoined = true;
    reads = 0;
    readSoon();
  }

  channel?.listen(event, keep).listen(SUBSCRIBED_EVENT, subscribed);

  return {
    loading: () => void (readBeforeJoin = !hasJoined),
    loaded(apply, isSynced = false) {
      stage = 'loaded';
      readBeforeJoin &&= !isSynced;
      mayBeMissing ||= hasJoined && readBeforeJoin;
      channel?.stopListening(event, keep);
      for (const payload of early.splice(0)) apply(payload);
      readSoon();
    },
    received: readSoon,
    mayHaveMissed: () => void (mayBeMissing = true),
    now: async () => (mayBeMissing ? readNow() : (underWay ?? undefined)),
    stop() {
      stage = 'stopped';
      cancelRead?.();
      channel?.stopListening(event, keep).stopListening(SUBSCRIBED_EVENT, subscribed);
    },
  };
}
