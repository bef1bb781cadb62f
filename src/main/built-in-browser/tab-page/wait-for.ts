import type { Timers } from '@velmora/core/time/timers';

export const requestStopped = () => new Error('The request was stopped.');

export interface WaitLimits {
  readonly ms: number;
  readonly stop: AbortSignal;
  readonly timers: Pick<Timers, 'after'>;
}

/**
 * Waits until `listen` calls `over` or the time has passed, which is not an error. Only fails if the request is
 * stopped. `listen` must return the function that unsubscribes it.
 */
export async function waitFor(listen: (over: () => void) => () => void, limits: WaitLimits): Promise<void> {
  const { ms, stop, timers } = limits;
  if (stop.aborted) throw requestStopped();
  const cleanUps: (() => void)[] = [];
  try {
    await new Promise<void>((over, fail) => {
      const stopped = () => fail(requestStopped());
      stop.addEventListener('abort', stopped);
      cleanUps.push(() => stop.removeEventListener('abort', stopped), timers.after(ms, over));
      cleanUps.push(listen(over));
    });
  } finally {
    for (const cleanUp of cleanUps) cleanUp();
  }
}

export const pause = (limits: WaitLimits) => waitFor(() => () => {}, limits);
