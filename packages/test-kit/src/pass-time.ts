import { systemTimers } from '@velmora/core/time/timers';
import { expect } from 'vitest';
import { createHandTimers } from './hand-timers';

const real = { ...systemTimers };
let stoppedAt: number | null = null;
const createTurnedTimers = () => createHandTimers(0, () => stoppedAt ?? real.now());
let turned = createTurnedTimers();

/**
 * Lets `ms` pass at once on the page's clock: every save pause, retry or time limit that falls due runs, in its order.
 * Otherwise the clock goes on by itself. The timers of libraries and of the practice site keep to the real time.
 */
export const passTime = (ms: number): Promise<void> => turned.pass(ms);

/** Lets the page's clock run fast until `isDone`: for a chain of waits and responses, such as tries that grow apart. */
export async function passTimeUntil(isDone: () => unknown): Promise<void> {
  const look = async () => {
    await passTime(500);
    return Boolean(await isDone());
  };
  await expect.poll(look).toBe(true);
}

/** From here to the end of the test, the page's clock moves only by `passTime`: for what must not have happened yet. */
export function stopTime(): void {
  stoppedAt = real.now();
}

/** Lets `passTime` run the timers that the page uses by default. Each runs once: in real time, or earlier if turned. */
export function makeTimePassable(): void {
  const after = (ms: number, work: () => void) => {
    const run = () => {
      cancel();
      work();
    };
    const cancels = [real.after(ms, () => stoppedAt === null && run()), turned.after(ms, run)];
    const cancel = () => cancels.forEach((stop) => stop());
    return cancel;
  };
  Object.assign(systemTimers, {
    now: () => turned.now(),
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

/** Back to the real time. What an ended test left waiting no longer runs early. */
export function endPassedTime(): void {
  stoppedAt = null;
  turned = createTurnedTimers();
}
