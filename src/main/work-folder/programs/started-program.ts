import type { ChildProcess, SpawnOptions } from 'node:child_process';
import type { ProgramHost } from './program-host';

/** A program that is ready to start, and the way to stop it. */
export interface StartedProgram {
  readonly program: string;
  /** Each is one argument. They are never joined into a line that a shell reads. */
  readonly args: readonly string[];
  readonly options: SpawnOptions;
  /** Every piece of the standard output passes through this before it is read. */
  takeOutput(bytes: Buffer): Buffer;
  /** Returns a promise when the stop takes time. It never fails. */
  stop(child: ChildProcess): Promise<void> | void;
}

/** No input, piped output and no console window. Windows has no process groups. */
export function spawnOptionsOf(host: ProgramHost, { asGroup }: { asGroup: boolean }): SpawnOptions {
  return {
    env: host.env,
    stdio: ['ignore', 'pipe', 'pipe'],
    windowsHide: true,
    detached: asGroup && host.platform !== 'win32',
  };
}

export const asItCame = (bytes: Buffer) => bytes;
