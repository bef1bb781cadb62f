import { call } from '@velmora/core/http/endpoint';
import { systemTimers } from '@velmora/core/time/timers';
import { notificationEndpoints } from '@velmora/core/web/notification/notification-requests';
import { outlivingThePage } from '@velmora/hooks/live-body/outliving-the-page';
import { expect, test } from 'vitest';
import { passTime } from './pass-time';
import { openDevice } from './site/open-device';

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

test('passTime does not end a request that the site is still answering', async () => {
  const { site, http } = await openDevice();
  const held = await site.hold(notificationEndpoints.markAllRead);
  const marked = call(
    outlivingThePage(http, () => false),
    notificationEndpoints.markAllRead,
  );
  await held.arrived();
  await passTime(HOUR_MS);
  await held.release();
  await expect(marked).resolves.toEqual({ unread: 0 });
});

test('after a test that used passTime, the clock runs by itself again', async () => {
  expect(Math.abs(systemTimers.now() - Date.now())).toBeLessThan(HOUR_MS);
  await new Promise<void>((ended) => systemTimers.after(1, ended));
});
