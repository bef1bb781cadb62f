import type { Timers } from '@velmora/core/time/timers';
import type { ProgramEnd, RunningProgram } from './follow-program';

export interface BoundedEnd extends ProgramEnd {
  readonly timedOut: boolean;
}

/** Waits for a program's end, and stops it when its time is over or the signal fires. It then has no exit code. */
export async function awaitEnd(
  program: RunningProgram,
  { seconds, signal, timers }: { seconds: number; signal?: AbortSignal | undefined; timers: Timers },
): Promise<BoundedEnd> {
  let timedOut = false;
  const clearTimer = timers.after(seconds * 1000, () => {
    timedOut = true;
    program.stop();
  });
  signal?.addEventListener('abort', program.stop);
  if (signal?.aborted) program.stop();

  const end = await program.ended;
  clearTimer();
  signal?.removeEventListener('abort', program.stop);
  return { ...end, exitCode: timedOut || signal?.aborted ? null : end.exitCode, timedOut };
}
