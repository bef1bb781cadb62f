import { earlyIds } from '@velmora/core/http/early-ids';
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

  function startTime(part: string): void {
    cancelTimer = timers.after(SYNC_WAIT_MS, () => {
      // The person has left the documents and come back before the site has created their new page.
      if (earlyIds.isBeingCreated(part)) startTime(part);
      else runOut();
    });
  }

  return {
    pending: () => pending,
    waitFor(part) {
      if (part !== null && part === pending) return false;
      pending = part;
      cancelTimer();
      if (part !== null) startTime(part);
      return true;
    },
    stop: () => cancelTimer(),
  };
}
