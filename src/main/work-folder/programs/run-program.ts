import { awaitEnd } from './await-end';
import { followProgram } from './follow-program';
import type { ProgramHost } from './program-host';
import { unchangedBytes, spawnOptionsOf, type StartedProgram } from './started-program';

export interface ProgramResult {
  /** Null if the program exceeded its time, was stopped or never ran, or if its output was not read to the end. */
  readonly exitCode: number | null;
  readonly stdout: Buffer;
  readonly stderr: string;
  readonly timedOut: boolean;
}

/** Runs a small program, which must not start others, until it has ended. Never fails. */
export async function runProgram(
  host: ProgramHost,
  program: string,
  args: readonly string[],
  seconds: number,
  signal?: AbortSignal,
): Promise<ProgramResult> {
  const started: StartedProgram = {
    program,
    args,
    options: spawnOptionsOf(host, { asGroup: false }),
    takeOutput: unchangedBytes,
    stop: (child) => void child.kill('SIGKILL'),
  };
  const stdout: Buffer[] = [];
  const stderr: Buffer[] = [];
  const running = followProgram(host, started, {
    stdout: (bytes) => stdout.push(bytes),
    stderr: (bytes) => stderr.push(bytes),
  });
  const { exitCode, timedOut, error, outputCut } = await awaitEnd(running, {
    seconds,
    signal,
    timers: host.timers,
  });
  return {
    exitCode: outputCut ? null : exitCode,
    stdout: Buffer.concat(stdout),
    stderr: Buffer.concat(stderr).toString() + (error?.message ?? ''),
    timedOut,
  };
}
