import { siteTimers } from '@velmora/core/time/site-time';
import type { Timers } from '@velmora/core/time/timers';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface SecondClock {
  /** Milliseconds since the epoch at the last tick. Only what shows a moving time subscribes to it. */
  store: StoreApi<{ nowMs: number }>;
  start(): void;
  stop(): void;
}

/** Tells the time once a second while it runs, by the site's clock unless other timers are handed in. */
export function createSecondClock(timers: Timers = siteTimers): SecondClock {
  const store = createStore(() => ({ nowMs: timers.now() }));
  const tick = () => store.setState({ nowMs: timers.now() });
  let stop: (() => void) | undefined;
  return {
    store,
    start() {
      if (stop) return;
      tick();
      stop = timers.every(1000, tick);
    },
    stop() {
      stop?.();
      stop = undefined;
    },
  };
}
