import { siteTimers } from '@velmora/core/time/site-time';
import type { Timers } from '@velmora/core/time/timers';
import { useEffect, useReducer } from 'react';
import { useNow } from '../../../shared/use-now';

/** A browser fires a timer with a longer delay at once. */
const LONGEST_TIMER_MS = 2 ** 31 - 1;

/** Whether the time has passed. It draws its caller again at that moment. */
export function useToolApprovalExpired(expiresAtMs: number | null, timers: Timers = siteTimers): boolean {
  const [looks, lookAgain] = useReducer((count: number) => count + 1, 0);
  const expired = useNow((now) => expiresAtMs !== null && now.getTime() >= expiresAtMs, timers);

  // `looks` sets a new timer when one has fired before the time.
  useEffect(() => {
    if (expiresAtMs === null || expired) return undefined;
    return timers.after(Math.min(expiresAtMs - timers.now(), LONGEST_TIMER_MS), lookAgain);
  }, [expiresAtMs, expired, timers, looks]);

  return expired;
}
