import type { Timers } from '@velmora/core/time/timers';
import type { ProgramEnd, RunningProgram } from './follow-program';

export interface BoundedEnd extends ProgramEnd {
  readonly timedOut: boolean;
  readonly cancelled: boolean;
}

/**
 * Waits until a program has ended, and stops it when its time is over or the signal is aborted. A stopped program has
 * no exit code. If it had already exited by itself, only the processes that it left running are stopped.
 */
export async function awaitEnd(
  program: RunningProgram,
  { seconds, signal, timers }: { seconds: number; signal?: AbortSignal | undefined; timers: Timers },
): Promise<BoundedEnd> {
  let stoppedBy: 'time' | 'signal' | null = null;
  let hasExited = false;
  void program.exited.then(() => (hasExited = true));
  const stop = (by: 'time' | 'signal') => {
    if (!hasExited) stoppedBy ??= by;
    program.stop();
  };
  const cancel = () => stop('signal');
  const clearTimer = timers.after(seconds * 1000, () => stop('time'));
  signal?.addEventListener('abort', cancel);
  if (signal?.aborted) cancel();

  const end = await program.ended;
  clearTimer();
  signal?.removeEventListener('abort', cancel);
  return {
    ...end,
    exitCode: stoppedBy ? null : end.exitCode,
    timedOut: stoppedBy === 'time',
    cancelled: stoppedBy === 'signal',
  };
}
