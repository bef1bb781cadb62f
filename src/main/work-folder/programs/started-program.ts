import type { ChildProcess, SpawnOptions } from 'node:child_process';
import type { ProgramHost } from './program-host';

/** A program that is ready to start, and the way to stop it. */
export interface StartedProgram {
  readonly program: string;
  /** Each is one argument. They are never joined into a line that a shell reads. */
  readonly args: readonly string[];
  readonly options: SpawnOptions;
  /** The real path of the folder to start in. The program does not start if a link has come to lead there. */
  readonly realFolder?: string;
  /** Every piece of the standard output passes through this before it is read. */
  takeOutput(bytes: Buffer): Buffer;
  /** Returns a promise when the stop takes time. It never fails. */
  stop(child: ChildProcess): Promise<void> | void;
  /**
   * Whether processes still run that the program left behind at its end. Only with this may `stop` be called after the
   * end: any other stop goes by a process id, which may belong to somebody else by then.
   */
  left?(child: ChildProcess): Promise<boolean>;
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
