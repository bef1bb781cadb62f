import type { Timers } from '../time/timers';
import type { Connectivity } from './platform-interfaces';
import { retryWithPauses } from './retry-with-pauses';
import { watchBackOnline } from './watch-back-online';

/**
 * Repeats a read until `readAgain` resolves to false. It is repeated at once when the connection returns, and with
 * increasing pauses if it fails online. Only one read runs at a time. Returns the function that stops it.
 */
export function retryWhileNeeded(
  connectivity: Pick<Connectivity, 'isOnline' | 'subscribe'>,
  readAgain: () => Promise<boolean>,
  timers?: Pick<Timers, 'after'>,
): () => void {
  let stopped = false;
  let lastTry: Promise<boolean> | null = null;
  let stopSchedule = () => {};

  const readOnce = async () => {
    if (stopped) return false;
    if (!(await readAgain().catch(() => true))) stop();
    return !stopped;
  };

  const tryOnce = () => {
    const thisTry = (lastTry?.then(readOnce) ?? readOnce()).finally(() => {
      if (lastTry === thisTry) lastTry = null;
    });
    lastTry = thisTry;
    return thisTry;
  };

  const schedule = () => {
    stopSchedule();
    if (!stopped) stopSchedule = retryWithPauses(connectivity, tryOnce, timers);
  };

  const stopWatching = watchBackOnline(connectivity, () => {
    stopSchedule();
    void tryOnce().then(schedule);
  });

  function stop() {
    stopped = true;
    stopSchedule();
    stopWatching();
  }

  schedule();
  return stop;
}
