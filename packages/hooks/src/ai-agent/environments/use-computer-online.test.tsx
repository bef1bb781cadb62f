import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';

import { createHandTimers } from '@velmora/test-kit/hand-timers';

import { useComputerOnline } from './use-computer-online';

test('a computer that stops reporting turns offline by itself', async () => {
  const timers = createHandTimers();
  const reportedAt = new Date(timers.now()).toISOString();
  const { result, act } = await renderHook(() => useComputerOnline(reportedAt, timers));

  await act(() => timers.pass(150_000));
  expect(result.current).toBe(true);
  await act(() => timers.pass(30_000));
  expect(result.current).toBe(false);
});
