/*
 * Checks when a device may count as up to date: first the comparison of times alone, then
 * `followSync` through a series of lost and restored connections. A small fake database holds the
 * current status and passes each change to the one registered listener.
 */
import type { SyncStatus } from '@powersync/common';
import { expect, test } from 'vitest';
import { syncedSince } from '../local-workspace-store/synced-since';
import { followSync } from './follow-sync';

const at = (time: string) => new Date(`2026-07-15T${time}Z`);

test('the device is up to date if a sync has ended in or after the second in which the connection began', () => {
  // Times are compared by the second: a sync at 12:00:00.000 counts for a connection begun at
  // 12:00:00.700, but one at 11:59:59.999 does not count for 12:00:00.000.
  const cases: [lastSynced: Date | undefined, since: Date | null, counts: boolean][] = [
    [at('12:00:00.000'), at('12:00:00.700'), true],
    [at('11:59:59.999'), at('12:00:00.000'), false],
    [at('12:00:00.000'), null, false],
    [undefined, at('12:00:00.000'), false],
  ];
  for (const [lastSynced, since, counts] of cases) expect(syncedSince(lastSynced, since)).toBe(counts);
});

test('the device is trusted after a sync that ended since the connection is back, and not after an earlier one', () => {
  let status = { connected: false, lastSyncedAt: at('12:00:05') } as SyncStatus;
  let tell!: (status: SyncStatus) => void;
  const database = {
    get currentStatus() {
      return status;
    },
    registerListener(listener: { statusChanged?: typeof tell }) {
      tell = listener.statusChanged!;
      return () => {};
    },
  };
  const becomes = (connected: boolean, lastSyncedAt: Date) => {
    // The status must change before the listener is told, because `trusted` reads `currentStatus`.
    status = { connected, lastSyncedAt } as SyncStatus;
    tell(status);
  };
  const trust = followSync({ connectedAt: () => at('12:00:00') }, database as never);
  let begun = 0;
  const stop = trust.onTrusted(() => begun++);

  // This sync is later than `connectedAt`, but it was already known while disconnected, so it does
  // not count.
  becomes(true, at('12:00:05'));
  expect([trust.trusted(), begun]).toEqual([false, 0]);
  becomes(true, at('12:00:09'));
  becomes(true, at('12:00:12'));
  expect([trust.trusted(), begun]).toEqual([true, 1]);
  // The loss records 12:00:12 as the last earlier sync, so reconnecting with that time is not
  // enough; 12:00:20 is.
  becomes(false, at('12:00:12'));
  expect(trust.trusted()).toBe(false);
  becomes(true, at('12:00:12'));
  expect(trust.trusted()).toBe(false);
  becomes(true, at('12:00:20'));
  expect([trust.trusted(), begun]).toEqual([true, 2]);

  stop();
  becomes(false, at('12:00:20'));
  becomes(true, at('12:00:30'));
  expect(begun).toBe(2);
});
