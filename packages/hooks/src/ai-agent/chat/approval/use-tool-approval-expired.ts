import { siteTimers } from '@velmora/core/time/site-time';
import type { Timers } from '@velmora/core/time/timers';
import { useEffect, useReducer } from 'react';
import { useNow } from '../../../shared/use-now';

/** With a longer delay, browsers fire a timer at once. */
const LONGEST_TIMER_MS = 2 ** 31 - 1;

/** Whether the question has expired. Draws its caller again at that moment. */
export function useToolApprovalExpired(expiresAtMs: number | null, timers: Timers = siteTimers): boolean {
  const [looks, lookAgain] = useReducer((count: number) => count + 1, 0);
  const expired = useNow((now) => expiresAtMs !== null && now.getTime() >= expiresAtMs, timers);

  // If the timer fires too early, `looks` changes, which starts a new timer.
  useEffect(() => {
    if (expiresAtMs === null || expired) return undefined;
    return timers.after(Math.min(expiresAtMs - timers.now(), LONGEST_TIMER_MS), lookAgain);
  }, [expiresAtMs, expired, timers, looks]);

  return expired;
}
