import type { Timers } from './timers';

/** Waits for `work` for at most `ms`, then rejects with the error that `late` returns. The work itself goes on. */
export function withinTime<Answer>(
  work: () => Promise<Answer>,
  ms: number,
  timers: Pick<Timers, 'after'>,
  late = () => new Error(`It took longer than ${ms} ms.`),
): Promise<Answer> {
  return new Promise((resolve, reject) => {
    const cancelTimer = timers.after(ms, () => reject(late()));
    Promise.resolve().then(work).then(resolve, reject).finally(cancelTimer);
  });
}
