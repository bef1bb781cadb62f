import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import { doublingWaitMs } from '@velmora/core/time/doubling-wait';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { isRetryable } from '@velmora/core/http/is-retryable';

export interface BodyReadParts {
  connectivity: Connectivity;
  onFailed(error: unknown): void;
  timers?: Pick<Timers, 'after'>;
}

/**
 * Reads the body of an open page or row, which would stay empty if this gave up. After a refusal by the site, it only
 * tries again when the connection was lost and is back.
 */
export function createBodyRead({ connectivity, onFailed, timers = systemTimers }: BodyReadParts) {
  let isStopped = false;
  let hasDropped = false;
  let failuresInARow = 0;
  let cancelTimer = () => {};
  let endWait = () => {};

  const unsubscribe = connectivity.subscribe((online) => {
    cancelTimer();
    if (online) return endWait();
    hasDropped = true;
    failuresInARow = 0;
  });

  const waitAfter = (error: unknown) =>
    new Promise<void>((resolve) => {
      endWait = resolve;
      if (isStopped || !connectivity.isOnline()) return;
      if (hasDropped) resolve();
      else if (isRetryable(error)) cancelTimer = timers.after(doublingWaitMs(++failuresInARow), resolve);
    });

  return {
    /** Runs `read` until it succeeds. After `stop`, a failed read is not repeated, and the promise never settles. */
    async load<Body>(read: () => Promise<Body>): Promise<Body> {
      for (;;) {
        hasDropped = false;
        try {
          return await read();
        } catch (error) {
          onFailed(error);
          await waitAfter(error);
        }
      }
    },
    stop(): void {
      isStopped = true;
      unsubscribe();
      cancelTimer();
    },
  };
}
