/*
 * Checks that `useNow` draws a relative time again after a timer check and after a wake event,
 * with a clock that the test moves by hand.
 */
import { formatRelativeTime } from '@velmora/core/time/time-words';
import { passTime, stopTime } from '@velmora/test-kit/pass-time';
import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useNow } from './use-now';

test('relative times are updated while the program stays open, and as soon as the computer wakes up', async () => {
  stopTime();
  let now = Date.parse('2026-12-28T23:59:55+08:00');
  const { result, act, unmount } = await renderHook(() =>
    useNow((moment) => formatRelativeTime('2026-12-28T14:02:00+08:00', moment), { now: () => now }),
  );
  expect(result.current).toBe('14:02');
  // Ten seconds after 23:59:55 it is 00:00:05 on the next day, so 14:02 becomes yesterday.
  now += 10_000;
  await act(() => passTime(10_000));
  expect(result.current).toBe('昨天');

  // No timer runs while the computer sleeps.
  now += 86_400_000;
  await act(() => window.dispatchEvent(new Event('focus')));
  expect(result.current).toBe('2 天前');
  await unmount();
});
