import { failureOf, isNetworkFailure } from '../../http/request-failures';
import { doublingWaitMs } from '../../time/doubling-wait';
import type { Timers } from '../../time/timers';

export interface JoinRetries {
  /** Plans the next try if the site gave no response or a 5xx. A refusal is final. */
  failed(channelName: string, error: unknown): void;
  /** The channel was joined or left: its next failure starts with the shortest wait again. */
  forget(channelName: string): void;
  forgetAll(): void;
}

/** The WebSocket client never asks again for a channel whose authorization failed, so the page does. */
export function createJoinRetries(
  join: (channelName: string) => void,
  timers: Pick<Timers, 'after'>,
): JoinRetries {
  const planned = new Map<string, { failures: number; cancel(): void }>();

  const forget = (channelName: string) => {
    planned.get(channelName)?.cancel();
    planned.delete(channelName);
  };

  return {
    failed(channelName, error) {
      const last = planned.get(channelName);
      forget(channelName);
      if (!isNetworkFailure(error) && (failureOf(error)?.status ?? 0) < 500) return;
      const failures = (last?.failures ?? 0) + 1;
      planned.set(channelName, {
        failures,
        cancel: timers.after(doublingWaitMs(failures), () => join(channelName)),
      });
    },
    forget,
    forgetAll: () => planned.forEach((_, channelName) => forget(channelName)),
  };
}
