import type { Timers } from '@velmora/core/time/timers';
import type { WorkflowRun } from '@velmora/core/workflow/run/run-record';
import { isRunGoing } from '@velmora/core/workflow/run/run-status';
import { createRunStateStore, runWriterOf } from './run-state';
import { createRunStream, type RunSocket } from './run-stream';

export interface RunWait {
  /** "lost" means that the run can no longer be read, and "stopped" that `stop` was called. */
  ended: Promise<'ended' | 'lost' | 'stopped'>;
  stop(): void;
}

/** Follows a run that is not shown on the page. */
export function waitForRunEnd(
  runId: string,
  socketOf: () => RunSocket | null,
  fetchRun: (runId: string) => Promise<WorkflowRun>,
  timers?: Timers,
): RunWait {
  const state = createRunStateStore();
  const stream = createRunStream(runWriterOf(state, timers?.now), socketOf, fetchRun, timers);
  let stop = () => {};
  const ended = new Promise<'ended' | 'lost' | 'stopped'>((resolve) => {
    const unsubscribe = state.subscribe(({ run, lost }) => {
      if (lost) settle('lost');
      else if (run && !isRunGoing(run)) settle('ended');
    });
    const settle = (how: 'ended' | 'lost' | 'stopped') => {
      unsubscribe();
      resolve(how);
      stream.leave();
    };
    stop = () => settle('stopped');
  });
  void stream.watch(runId);
  return { ended, stop };
}
