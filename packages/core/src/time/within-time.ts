import type { Timers } from './timers';

/**
 * Waits for `work` for at most `ms`, then rejects with the error that `late` returns. The work itself goes on. It may
 * call `restart` when it makes progress, and then has `ms` from that moment.
 */
export function withinTime<Answer>(
  work: (restart: () => void) => Promise<Answer>,
  ms: number,
  timers: Pick<Timers, 'after'>,
  late = () => new Error(`It took longer than ${ms} ms.`),
): Promise<Answer> {
  return new Promise((resolve, reject) => {
    const start = () => timers.after(ms, () => reject(late()));
    let cancelTimer = start();
    const restart = () => {
      cancelTimer();
      cancelTimer = start();
    };
    Promise.resolve(restart)
      .then(work)
      .then(resolve, reject)
      .finally(() => cancelTimer());
  });
}
