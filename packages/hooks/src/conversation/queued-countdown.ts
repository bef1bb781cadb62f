import { LINE_SEND_DEBOUNCE_SECONDS, queuedSecondsLeft } from '@velmora/core/conversation/external-reply';
import { siteTimers } from '@velmora/core/time/site-time';
import type { Timers } from '@velmora/core/time/timers';
import { createContext, useContext, useLayoutEffect, useState } from 'react';
import { createStore, useStore } from 'zustand';

interface QueuedCountdown {
  /** Null while no reply waits. */
  secondsLeft: number | null;
  setSecondsLeft(secondsLeft: number | null): void;
}

const createCountdownStore = () =>
  createStore<QueuedCountdown>((set) => ({
    secondsLeft: null,
    setSecondsLeft: (secondsLeft) => set({ secondsLeft }),
  }));

export const QueuedCountdownContext = createContext(createCountdownStore());

/** Counts down to the moment at which LINE's waiting replies go out. A tick redraws only the store's readers. */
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
