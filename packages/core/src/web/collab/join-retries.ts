import { isRetryable } from '../../http/is-retryable';
import { doublingWaitMs } from '../../time/doubling-wait';
import type { Timers } from '../../time/timers';

/** Joins a channel again if its authorization failed, because the WebSocket client does not do that itself. */
export function createJoinRetries(join: (channelName: string) => void, timers: Pick<Timers, 'after'>) {
  const planned = new Map<string, { failures: number; cancel(): void }>();

  const forget = (channelName: string) => {
    planned.get(channelName)?.cancel();
    planned.delete(channelName);
  };

  return {
    /** Schedules another try, unless the site has refused the person. */
    failed(channelName: string, error: unknown): void {
      const last = planned.get(channelName);
      forget(channelName);
      if (!isRetryable(error)) return;
      const failures = (last?.failures ?? 0) + 1;
      planned.set(channelName, {
        failures,
        cancel: timers.after(doublingWaitMs(failures), () => join(channelName)),
      });
    },
    /**
     * Call this when the channel was joined or left. After the next failure, the pauses begin with the shortest one
     * again.
     */
    forget,
    forgetAll: () => planned.forEach((_, channelName) => forget(channelName)),
  };
}
