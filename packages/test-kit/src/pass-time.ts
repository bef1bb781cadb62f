import { systemTimers } from '@velmora/core/time/timers';
import { createHandTimers } from './hand-timers';

const real = { ...systemTimers };
const createTurnedTimers = () => createHandTimers(0, real.now);
let turned = createTurnedTimers();

/**
 * Lets `ms` pass at once on the page's clock: every save pause, retry or time limit that falls due runs, in its order.
 * The clock also goes on by itself. The timers of the browser, of libraries and of the practice site keep to real time.
 */
export const passTime = (ms: number): Promise<void> => turned.pass(ms);

/** Makes the timers that every part of the page takes by default turnable. Each is run by whichever clock is first. */
export function makeTimePassable(): void {
  const after = (ms: number, work: () => void) => {
    const run = () => {
      cancel();
      work();
    };
    const cancels = [real.after(ms, run), turned.after(ms, run)];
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
  turned = createTurnedTimers();
}
