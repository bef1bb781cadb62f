/*
 * Suspends a node's pass until its time, request or background work arrives, or the run is
 * cancelled. The stored run and turn say `waiting` meanwhile, and go back to `running` afterwards.
 */
import type { Site } from '../../../kit/site';
import type { UnfinishedRun } from './unfinished-run';
import type { RunWait } from './node-work';
import { changeTurn } from './tell-run';

/** Thrown in the node in which a run is waiting, if the run is cancelled. */
export class RunCancelled extends Error {}

export const NO_LONGER_WAITS = { resumeAt: null, awaitedCall: null, awaitedForm: null };

/** Sets the run to waiting, and returns the awaited result when it has arrived. */
export async function letRunWait<Value>(
  site: Site,
  run: UnfinishedRun,
  turnId: string,
  wait: RunWait<Value>,
): Promise<Value> {
  const { workflowRuns } = site.tables;
  const { signal } = run.cancel;
  // A signal that has already aborted fires no new `abort` event, so without this check a
  // cancelled run would go on waiting.
  if (signal.aborted) throw new RunCancelled();

  const since = site.now();
  const resumeAt = 'ms' in wait ? new Date(since + wait.ms).toISOString() : null;
  const awaited = 'call' in wait ? { awaitedCall: wait.call, awaitedForm: wait.form } : {};
  workflowRuns.patch(run.id, { status: 'waiting', resumeAt, ...awaited });
  changeTurn(site, turnId, { status: 'waiting' });

  const happened = new Promise<unknown>((resolve, reject) => {
    signal.addEventListener('abort', () => reject(new RunCancelled()));
    if ('call' in wait) {
      run.awaitedCall = { call: wait.call, answer: resolve };
    } else if ('ms' in wait) {
      const stopTimer = site.after(wait.ms, () => resolve(undefined));
      signal.addEventListener('abort', stopTimer);
    } else {
      wait.until(signal).then(resolve, reject);
    }
  });
  // Comes after the promise is set up, so `awaitedCall` is in place before anyone learns that the
  // run waits.
  run.endedOrWaiting.resolve();
  try {
    return (await happened) as Value;
  } finally {
    run.awaitedCall = null;
    // Waiting is not work: a pause of 5000 ms takes 5000 off.
    run.workedMs -= site.now() - since;
    // After a cancellation the stored statuses are left alone, or the run would appear to be
    // running again.
    if (!signal.aborted) {
      workflowRuns.patch(run.id, { status: 'running', ...NO_LONGER_WAITS });
      changeTurn(site, turnId, { status: 'running' });
    }
  }
}
