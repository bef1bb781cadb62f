import type { ChildProcess, SpawnOptions } from 'node:child_process';
import type { ProgramHost } from './program-host';

/** Describes a program that is ready to start, and how to stop it. */
export interface StartedProgram {
  readonly program: string;
  /** Passed to the program one by one. They are never joined into a line that a shell reads. */
  readonly args: readonly string[];
  readonly options: SpawnOptions;
  /** The real path of the folder to start in. The program does not start if this path now leads through a link. */
  readonly realFolder?: string;
  /** Filters every piece of the standard output before it is read. */
  takeOutput(bytes: Buffer): Buffer;
  /** Returns a promise if the stop takes time. It never fails. */
  stop(child: ChildProcess): Promise<void> | void;
  /** Called at the start. Sees to it that the program does not outlive this one if this one crashes. */
  watch?(child: ChildProcess, ended: Promise<unknown>): void;
}

/** No input, piped output and no console window. `detached` is not used on Windows, which has no process groups. */
export function spawnOptionsOf(host: ProgramHost, { asGroup }: { asGroup: boolean }): SpawnOptions {
  return {
    env: host.env,
    stdio: ['ignore', 'pipe', 'pipe'],
    windowsHide: true,
    detached: asGroup && host.platform !== 'win32',
  };
}

export const unchangedBytes = (bytes: Buffer) => bytes;
