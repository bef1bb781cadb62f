import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { SYNC_WAIT_MS } from '../tree/when-synced';

export interface RowWait {
  /**
   * Returns the Custom Link or id that is waited for, even after the time has run out, so that the page can still open
   * if its row comes late.
   */
  pending(): string | null;
  /**
   * Waits for the page with this Custom Link or id. Null stops waiting. Returns false if this page is already being
   * waited for, and does not start the time again.
   */
  waitFor(part: string | null): boolean;
  stop(): void;
}

/** Waits for the row of the page in the address. */
export function createRowWait(runOut: () => void, timers: Pick<Timers, 'after'> = systemTimers): RowWait {
  let pending: string | null = null;
  let cancelTimer = () => {};

  return {
    pending: () => pending,
    waitFor(part) {
      if (part !== null && part === pending) return false;
      pending = part;
      cancelTimer();
      if (part !== null) cancelTimer = timers.after(SYNC_WAIT_MS, runOut);
      return true;
    },
    stop: () => cancelTimer(),
  };
}
