import { systemTimers } from '@velmora/core/time/timers';
import { expect } from 'vitest';
import { createHandTimers } from './hand-timers';

const real = { ...systemTimers };
let stoppedAt: number | null = null;
const createShiftedTimers = () => createHandTimers(0, () => stoppedAt ?? real.now());
let shiftedTimers = createShiftedTimers();

/**
 * Moves the page's clock on by `ms` at once: every save pause, retry or time limit that is due runs, in order. Between
 * calls, the clock runs by itself. The timers of libraries and of the practice site are not affected, and requests to the
 * site have no time limit.
 */
export const passTime = (ms: number): Promise<void> => shiftedTimers.pass(ms);

/**
 * Runs the page's clock fast until `isDone`. Use it for several waits with responses between them, such as retries with
 * growing pauses.
 */
export async function passTimeUntil(isDone: () => unknown): Promise<void> {
  const look = async () => {
    await passTime(500);
    return Boolean(await isDone());
  };
  await expect.poll(look).toBe(true);
}

/**
 * Until the end of the test, only `passTime` moves the page's clock. Use it to check that something has not happened
 * yet.
 */
export function stopTime(): void {
  stoppedAt = real.now();
}

/**
 * Lets `passTime` run the timers that the page uses by default. Each runs once: in real time, or earlier by `passTime`.
 */
export function makeTimePassable(): void {
  const after = (ms: number, work: () => void) => {
    const run = () => {
      cancel();
      work();
    };
    const cancels = [real.after(ms, () => stoppedAt === null && run()), shiftedTimers.after(ms, run)];
    const cancel = () => cancels.forEach((stop) => stop());
    return cancel;
  };
  Object.assign(systemTimers, {
    now: () => shiftedTimers.now(),
    after,
    every(ms, work) {
      let cancel = () => {};
      const wait = () => {
        cancel = after(ms, () => {
          wait();
          work();
        });
      };
      wait();
      return () => cancel();
    },
  } satisfies typeof systemTimers);
}

/** Returns to the real time. Timers that a test left behind no longer run early. */
export function endPassedTime(): void {
  stoppedAt = null;
  shiftedTimers = createShiftedTimers();
}
