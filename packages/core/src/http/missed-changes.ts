import { systemTimers, type Timers } from '../time/timers';

const CHECK_EVERY_MS = 5000;
/** If so much time has passed between two checks, the computer slept. */
const ASLEEP_MS = 15_000;

/**
 * Knows whether others may have changed something without this page having heard of it, because its live connection was
 * lost or the computer slept. After a sleep, the old connection may look alive for minutes.
 */
export interface MissedChanges {
  /** `liveId` returns the id of the live connection, or undefined while there is none. Returns the function that ends it. */
  follow(liveId: () => string | undefined): () => void;
  /** Must be called when the connection was lost, also if the live connection may survive it. */
  lineLost(): void;
  /** Whether the thing at this address may be newer than on the page. */
  mayBeAt(address: string): boolean;
  /** Must be called when the site has answered with the thing at the address. */
  heard(address: string): void;
}

export function createMissedChanges(timers: Pick<Timers, 'now' | 'every'> = systemTimers): MissedChanges {
  let liveIdNow: (() => string | undefined) | null = null;
  let liveId: string | undefined;
  let checkedAt = 0;
  let hadGap = false;
  /** The addresses of which the site has told since the last gap. */
  const heardOf = new Set<string>();

  const lineLost = () => {
    hadGap = true;
    heardOf.clear();
  };
  const check = () => {
    if (!liveIdNow) return;
    const [id, now] = [liveIdNow(), timers.now()];
    if ((liveId !== undefined && id !== liveId) || now - checkedAt > ASLEEP_MS) lineLost();
    liveId = id ?? liveId;
    checkedAt = now;
  };

  return {
    follow(getId) {
      liveIdNow = getId;
      checkedAt = timers.now();
      check();
      const stop = timers.every(CHECK_EVERY_MS, check);
      return () => {
        stop();
        liveIdNow = null;
      };
    },
    lineLost,
    mayBeAt(address) {
      check();
      return hadGap && !heardOf.has(address);
    },
    heard: (address) => void heardOf.add(address),
  };
}
