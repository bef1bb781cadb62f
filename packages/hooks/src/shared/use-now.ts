import { createListeners } from '@velmora/core/async/listeners';
import { siteTimers } from '@velmora/core/time/site-time';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { useSyncExternalStore } from 'react';

const CHECK_EVERY_MS = 10_000;
/** Timers stop while the computer sleeps, so the time is also checked at events that occur after it has woken up. */
const WAKE_EVENTS = ['focus', 'pageshow', 'online', 'visibilitychange'];

const clockChecks = createListeners();
let stopChecks = () => {};

function startChecks(): void {
  const stopTimer = systemTimers.every(CHECK_EVERY_MS, clockChecks.tell);
  for (const name of WAKE_EVENTS) window.addEventListener(name, clockChecks.tell);
  stopChecks = () => {
    stopTimer();
    for (const name of WAKE_EVENTS) window.removeEventListener(name, clockChecks.tell);
  };
}

/** Calls `check` every few seconds, and soon after the computer has woken up. */
export function subscribeToClock(check: () => void): () => void {
  if (!clockChecks.hasListeners()) startChecks();
  const stop = clockChecks.on(check);
  return () => {
    stop();
    if (!clockChecks.hasListeners()) stopChecks();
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
  return useSyncExternalStore(subscribeToClock, () => read(new Date(timers.now())));
}
