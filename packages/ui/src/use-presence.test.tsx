/*
 * Tests that `usePresence` keeps an element present for 40 ms after it closes, and calls
 * `afterLeave` once when that time is over, but not if it opens again before.
 */
import { passTime, stopTime } from '@velmora/test-kit/pass-time';
import { withMotion } from '@velmora/test-kit/with-motion';
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { usePresence } from './use-presence';

withMotion();

test('an element stays mounted while it fades out, and stays if it is opened again meanwhile', async () => {
  stopTime();
  const afterLeave = vi.fn();
  const seen: boolean[] = [];
  const { result, rerender } = await renderHook(
    ({ open }: { open: boolean } = { open: false }) => {
      const present = usePresence(open, 40, afterLeave);
      seen.push(present);
      return present;
    },
    { initialProps: { open: false } },
  );
  expect(result.current).toBe(false);

  await rerender({ open: true });
  // The first entry is from the closed start. Each later render must already give true, or the
  // element would appear one render late.
  expect(seen.slice(1)).not.toContain(false);

  await rerender({ open: false });
  expect(result.current).toBe(true);
  // One millisecond before the end. The 80 ms after the reopening would let a timer that was left
  // running end the presence.
  await passTime(39);
  await rerender({ open: true });
  await passTime(80);
  expect(result.current).toBe(true);
  expect(afterLeave).not.toHaveBeenCalled();

  await rerender({ open: false });
  await passTime(40);
  await expect.poll(() => result.current).toBe(false);
  expect(afterLeave).toHaveBeenCalledTimes(1);
});
