import { systemTimers } from '@velmora/core/time/timers';
import { expect, test } from 'vitest';
import { passTime } from './pass-time';

const HOUR_MS = 3_600_000;

test('passTime runs the timers of the page that are due, and each of them only once', async () => {
  const ran: string[] = [];
  const begun = systemTimers.now();
  systemTimers.after(HOUR_MS, () => ran.push('save'));
  systemTimers.after(10, () => ran.push('soon'));
  systemTimers.after(HOUR_MS, () => ran.push('taken back'))();
  const stop = systemTimers.every(HOUR_MS / 2, () => ran.push('every'));

  await passTime(1.25 * HOUR_MS);
  expect(ran).toEqual(['soon', 'every', 'save', 'every']);
  expect(systemTimers.now() - begun).toBeGreaterThanOrEqual(HOUR_MS);

  stop();
  await passTime(HOUR_MS);
  expect(ran).toHaveLength(4);
});

test('after a test that used passTime, the clock runs by itself again', async () => {
  expect(Math.abs(systemTimers.now() - Date.now())).toBeLessThan(HOUR_MS);
  await new Promise<void>((ended) => systemTimers.after(1, ended));
});
