import { systemTimers, type Timers } from '@velmora/core/time/timers';

export interface RowWait {
  /** Stays set after the time has run out, so that a late row can still open its page. */
  pending(): string | null;
  /** Null ends the wait. Returns false, and keeps the timer, when that part is pending already. */
  waitFor(part: string | null): boolean;
  stop(): void;
}

/** The wait for the row of the page that an address names. */
export function createRowWait(
  syncWaitMs: number,
  runOut: () => void,
  timers: Pick<Timers, 'after'> = systemTimers,
): RowWait {
  let pending: string | null = null;
  let cancelTimer = () => {};

  return {
    pending: () => pending,
    waitFor(part) {
      if (part !== null && part === pending) return false;
      pending = part;
      cancelTimer();
      if (part !== null) cancelTimer = timers.after(syncWaitMs, runOut);
      return true;
    },
    stop: () => cancelTimer(),
  };
}
