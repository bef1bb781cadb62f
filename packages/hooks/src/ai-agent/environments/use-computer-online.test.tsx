import { systemTimers } from '@velmora/core/time/timers';
import { passTime, stopTime } from '@velmora/test-kit/pass-time';
import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useComputerOnline } from './use-computer-online';

test('a computer that stops reporting turns offline by itself', async () => {
  stopTime();
  const reportedAt = new Date(systemTimers.now()).toISOString();
  const { result, act } = await renderHook(() => useComputerOnline(reportedAt));

  await act(() => passTime(150_000));
  expect(result.current).toBe(true);
  await act(() => passTime(30_000));
  expect(result.current).toBe(false);
});
