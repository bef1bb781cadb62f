import { siteTimers } from '@velmora/core/time/site-time';
import type { Timers } from '@velmora/core/time/timers';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface SecondClock {
  /** The time of the last tick in milliseconds. Only components that show a running time should subscribe to it. */
  store: StoreApi<{ nowMs: number }>;
  start(): void;
  stop(): void;
}

/** Updates the time once a second while it runs. Uses the site's clock, unless other timers are given. */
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
