import { systemTimers, type Timers } from '../time/timers';
import type { Connectivity } from './platform-interfaces';

/** The pauses between the tries. The last one is repeated. */
const WAITS_MS = [5_000, 15_000, 30_000, 60_000] as const;

/**
 * Repeats a read with increasing pauses until `tryOnce` resolves to false. It is not called while offline. Returns the
 * function that stops it.
 */
export function retryWithPauses(
  connectivity: Pick<Connectivity, 'isOnline'>,
  tryOnce: () => Promise<boolean>,
  timers: Pick<Timers, 'after'> = systemTimers,
): () => void {
  let stopped = false;
  let cancelTimer = () => {};

  const waitFor = (step: number) => {
    cancelTimer = timers.after(WAITS_MS[step] ?? WAITS_MS[3], () => void tryAt(step));
  };
  const tryAt = async (step: number) => {
    if (!connectivity.isOnline()) return waitFor(step);
    const mustRetry = await tryOnce().catch(() => true);
    if (mustRetry && !stopped) waitFor(step + 1);
  };

  waitFor(0);
  return () => {
    stopped = true;
    cancelTimer();
  };
}
