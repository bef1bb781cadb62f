/*
 * Checks that a changed clock reaches `siteTimeAt` because the lead is asked for repeatedly.
 */
import { setSiteClockLead, siteTimeAt } from '@velmora/core/time/site-time';
import { expect, onTestFinished, test, vi } from 'vitest';
import { followSiteTime } from './follow-site-time';

test('when the clock of the computer is set, the time of the site is right again within seconds', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  let aheadMs = 0;
  const stop = followSiteTime({ siteAheadMs: async () => aheadMs });
  onTestFinished(() => (stop(), setSiteClockLead(0)));

  // The site is now two hours behind the computer, so 7,200,000 becomes 0.
  aheadMs = -7_200_000;
  await vi.advanceTimersByTimeAsync(10_000);
  expect(siteTimeAt(7_200_000)).toBe(0);
});
