import { systemTimers, type Timers } from './timers';

/** Nobody notices less, and each reading differs by some of it. */
const SAME_WITHIN_MS = 5_000;

let aheadMs = 0;

/** `siteTimers` go by this from now on. */
export function siteIsAheadBy(ms: number): void {
  aheadMs = Math.abs(ms) < SAME_WITHIN_MS ? 0 : ms;
}

/**
 * With the site's clock in place of the computer's, which may be minutes or hours wrong. Whatever compares the present
 * moment with a time that the site gave takes these.
 */
export const siteTimers: Timers = { ...systemTimers, now: () => systemTimers.now() + aheadMs };
