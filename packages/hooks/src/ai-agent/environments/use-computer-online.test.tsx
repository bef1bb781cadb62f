/*
 * Checks that the hook turns to offline merely because time passes, and that it measures the age
 * of a report by the site's clock.
 */
import { setSiteClockLead, siteTimers } from '@velmora/core/time/site-time';
import { systemTimers } from '@velmora/core/time/timers';
import { passTime, stopTime } from '@velmora/test-kit/pass-time';
import { expect, onTestFinished, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useComputerOnline } from './use-computer-online';

test('a computer that stops reporting is shown as offline, although nothing new is synced', async () => {
  stopTime();
  const reportedAt = new Date(systemTimers.now()).toISOString();
  const { result, act } = await renderHook(() => useComputerOnline(reportedAt));

  // The report is 150 s old here and 180 s old after the next step, so the change to offline falls
  // between the two.
  await act(() => passTime(150_000));
  expect(result.current).toBe(true);
  await act(() => passTime(30_000));
  expect(result.current).toBe(false);
});

test("uses the site's clock, because the clock of this computer may be wrong", async () => {
  onTestFinished(() => setSiteClockLead(0));
  const isOnline = async (reportedAgoMs: number) => {
    const reportedAt = new Date(siteTimers.now() - reportedAgoMs).toISOString();
    return (await renderHook(() => useComputerOnline(reportedAt))).result.current;
  };
  for (const aheadMs of [-1_200_000, 1_200_000]) {
    // With the site 20 minutes behind, a report 60 s old would look 21 minutes old by the device's
    // clock and wrongly count as offline.
    setSiteClockLead(aheadMs);
    expect([await isOnline(60_000), await isOnline(600_000)]).toEqual([true, false]);
  }
});
