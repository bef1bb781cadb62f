import { LINE_SEND_DEBOUNCE_SECONDS, queuedSecondsLeft } from '@velmora/core/conversation/external-reply';
import { siteTimers } from '@velmora/core/time/site-time';
import type { Timers } from '@velmora/core/time/timers';
import { createContext, useContext, useLayoutEffect, useState } from 'react';
import { createStore, useStore } from 'zustand';

interface QueuedCountdown {
  /** Null if no reply is waiting. */
  secondsLeft: number | null;
  setSecondsLeft(secondsLeft: number | null): void;
}

const createCountdownStore = () =>
  createStore<QueuedCountdown>((set) => ({
    secondsLeft: null,
    setSecondsLeft: (secondsLeft) => set({ secondsLeft }),
  }));

export const QueuedCountdownContext = createContext(createCountdownStore());

/**
 * Counts the seconds until the waiting replies are sent to LINE. Only components that read the store are drawn again
 * each second.
 */
export function useQueuedCountdownStore(flushAtMs: number | null, timers: Timers = siteTimers) {
  const [store] = useState(createCountdownStore);
  useLayoutEffect(() => {
    const tick = () =>
      store.getState().setSecondsLeft(queuedSecondsLeft(flushAtMs, timers.now(), LINE_SEND_DEBOUNCE_SECONDS));
    tick();
    return flushAtMs === null ? undefined : timers.every(1000, tick);
  }, [store, flushAtMs, timers]);
  return store;
}

export function useQueuedSecondsLeft(): number | null {
  return useStore(useContext(QueuedCountdownContext), (countdown) => countdown.secondsLeft);
}
