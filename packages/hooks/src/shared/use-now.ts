import { createListeners } from '@velmora/core/async/listeners';
import { siteTimers } from '@velmora/core/time/site-time';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { useSyncExternalStore } from 'react';

const LOOK_EVERY_MS = 10_000;
/** Timers stop while the computer sleeps, so the time is also checked at events that occur after it has woken up. */
const WAKING = ['focus', 'pageshow', 'online', 'visibilitychange'];

const looks = createListeners();
let stopLooking = () => {};

function beginLooking(): void {
  const stopTimer = systemTimers.every(LOOK_EVERY_MS, looks.tell);
  for (const name of WAKING) window.addEventListener(name, looks.tell);
  stopLooking = () => {
    stopTimer();
    for (const name of WAKING) window.removeEventListener(name, looks.tell);
  };
}

function followTheClock(look: () => void): () => void {
  if (!looks.hasListeners()) beginLooking();
  const stop = looks.on(look);
  return () => {
    stop();
    if (!looks.hasListeners()) stopLooking();
  };
}

/**
 * Returns the result of `read` for the current time of the site's clock, for example "昨天" or whether a time has passed.
 * The component is drawn again when it changes, also after the computer has slept.
 */
export function useNow<Value extends string | number | boolean | null>(
  read: (now: Date) => Value,
  timers: Pick<Timers, 'now'> = siteTimers,
): Value {
  return useSyncExternalStore(followTheClock, () => read(new Date(timers.now())));
}
