import type { Timers } from '../time/timers';

/** Waits for `work` no longer than `ms`, then fails. The work itself goes on. */
export function withinTime<Answer>(work: () => Promise<Answer>, ms: number, timers: Timers): Promise<Answer> {
  return new Promise((resolve, reject) => {
    const stop = timers.after(ms, () => reject(new Error(`It took longer than ${ms} ms.`)));
    Promise.resolve().then(work).then(resolve, reject).finally(stop);
  });
}
