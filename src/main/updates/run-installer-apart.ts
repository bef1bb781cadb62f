/*
 * Starts an installer as a detached process and reports its start and its end through two promises
 * that do not reject. A failed start gives false and exit code 1, whether `spawn` throws at once
 * or the child emits `error` later.
 */
import { spawn } from 'node:child_process';
import { constants, setPriority } from 'node:os';

export interface InstallerRun {
  readonly started: Promise<boolean>;
  /** Settles with the exit code, or 1 if there is none. */
  readonly exited: Promise<number>;
}

export type RunInstaller = (
  file: string,
  args: readonly string[],
  options?: { lowPriority?: boolean },
) => InstallerRun;

/** Runs an installer that continues after the program has ended. */
export const runInstallerApart: RunInstaller = (file, args, { lowPriority = false } = {}) => {
  const child = (() => {
    try {
      return spawn(file, args, { detached: true, windowsHide: true, stdio: 'ignore' });
    } catch (error) {
      console.warn('The Desktop Update installer did not start.', error);
      return null;
    }
  })();
  if (!child) return { started: Promise.resolve(false), exited: Promise.resolve(1) };

  // Otherwise the running installer would keep this program's event loop alive.
  child.unref();
  // There is no process ID if the start failed.
  if (lowPriority && child.pid !== undefined) {
    try {
      setPriority(child.pid, constants.priority.PRIORITY_BELOW_NORMAL);
    } catch (error) {
      console.warn('The installer keeps its normal priority.', error);
    }
  }
  const started = new Promise<boolean>((settle) => {
    child.once('spawn', () => settle(true));
    child.once('error', () => settle(false));
  });
  const exited = new Promise<number>((settle) => {
    // The code is null if a signal ended the process.
    child.once('exit', (code) => settle(code ?? 1));
    child.once('error', (error) => {
      console.warn('The Desktop Update installer did not start.', error);
      settle(1);
    });
  });
  return { started, exited };
};
