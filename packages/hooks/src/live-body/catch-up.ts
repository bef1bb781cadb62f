import { doublingWaitMs } from '@velmora/core/time/doubling-wait';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { type PresenceChannel, SUBSCRIBED_EVENT } from '@velmora/core/web/collab/collab-socket';

export interface CatchUpParts {
  channel: Pick<PresenceChannel, 'listen' | 'stopListening'> | null;
  /** The channel's event that carries the other windows' updates. */
  event: string;
  hasGap(): boolean;
  /** Reads the whole log from the site, and applies it. */
  readAgain(): Promise<void>;
  timers?: Pick<Timers, 'after'>;
}

export interface CatchUp {
  /** Call it before the log is asked for, at each try. */
  loading(): void;
  /**
   * Call it when the log is in the document. Hands over what the channel told while the log was being read. `isSynced`
   * tells that the device brings every later update by itself.
   */
  loaded(apply: (payload: string) => void, isSynced?: boolean): void;
  /** Call it after each update from elsewhere. */
  heard(): void;
  /** Call it when a request failed: the channel may be down too, and tells that only later. */
  mayHaveMissed(): void;
  /** Reads the log at once if updates may be missing. Rejects when the site does not answer. */
  now(): Promise<void>;
  stop(): void;
}

/** A gap that the site's own log cannot fill is looked at this often, and then left until the next reconnect. */
const MOST_READS = 5;

/**
 * Brings in the updates that the channel alone would miss: around the first read, and while the socket was down.
 * Start it when the channel is joined.
 */
export function startCatchUp(parts: CatchUpParts): CatchUp {
  const { channel, event, hasGap, timers = systemTimers } = parts;
  const early: string[] = [];
  let stage: 'loading' | 'loaded' | 'stopped' = 'loading';
  let cancelRead: (() => void) | null = null;
  let underWay: Promise<void> | null = null;
  let reads = 0;
  let hasJoined = false;
  let wasAway = false;
  /** The log was read before the channel was joined, and may lack what was sent in between. */
  let readBeforeJoin = false;

  const keep = ({ payload }: { payload: string }) => void early.push(payload);

  // The wait gives the local database its chance to bring the same updates.
  function readSoon(): void {
    if (!wasAway && !hasGap()) reads = 0;
    else if (stage === 'loaded' && reads < MOST_READS)
      cancelRead ??= timers.after(doublingWaitMs(++reads), () => void read());
  }

  async function read(): Promise<void> {
    try {
      if (wasAway || hasGap()) await readNow();
    } catch (error) {
      console.warn('[collab] the missed updates could not be read', error);
    }
    cancelRead = null;
    readSoon();
  }

  function readNow(): Promise<void> {
    wasAway = false;
    underWay ??= parts
      .readAgain()
      .catch((error: unknown) => {
        wasAway = true;
        throw error;
      })
      .finally(() => (underWay = null));
    return underWay;
  }

  function subscribed(): void {
    wasAway ||= hasJoined || (stage === 'loaded' && readBeforeJoin);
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
      wasAway ||= hasJoined && readBeforeJoin;
      channel?.stopListening(event, keep);
      for (const payload of early.splice(0)) apply(payload);
      readSoon();
    },
    heard: readSoon,
    mayHaveMissed: () => void (wasAway = true),
    now: async () => (wasAway ? readNow() : (underWay ?? undefined)),
    stop() {
      stage = 'stopped';
      cancelRead?.();
      channel?.stopListening(event, keep).stopListening(SUBSCRIBED_EVENT, subscribed);
    },
  };
}
