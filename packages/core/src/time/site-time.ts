import { systemTimers, type Timers } from './timers';

/** A smaller difference is ignored, because each measurement is off by a little anyway. */
const SAME_WITHIN_MS = 5_000;

let aheadMs = 0;

/** Sets by how much the site's clock is ahead of the computer's. `siteTimers` adds it. */
export function setSiteClockLead(ms: number): void {
  aheadMs = Math.abs(ms) < SAME_WITHIN_MS ? 0 : ms;
}

/**
 * Converts a time of the computer's clock to the site's clock. Convert a stored time only when it is needed, because the
 * difference between the clocks may not have been measured before.
 */
export const siteTimeAt = (deviceMs: number): number => deviceMs + aheadMs;

/**
 * Timers whose `now` follows the site's clock, because the computer's clock may be minutes or hours wrong. Use them to
 * compare the current time with a time from the site.
 */
export const siteTimers: Timers = { ...systemTimers, now: () => siteTimeAt(systemTimers.now()) };

/** The present moment by the site's clock, for whatever people see or the site stores. */
export const siteNow = (): Date => new Date(siteTimers.now());
