import type { ChildProcess } from 'node:child_process';
import type { ProgramHost } from './program-host';
import { killGroupsOf, signalGroup } from './process-groups';
import { windowsSystemProgram } from './program-paths';
import { runProgram } from './run-program';

/** How long git has to clean up after it was asked to end. */
export const SOFT_STOP_MS = 2_000;
const TASKKILL_SECONDS = 5;

/** Ends a child process that leads its own process group, and all of its descendants that can be found. */
export function stopTree(child: ChildProcess, host: ProgramHost): Promise<void> | void {
  if (host.platform === 'win32') return killWindowsTree(child, host);
  if (child.pid !== undefined) killGroupsOf(child.pid, { hasExited: hasExited(child) });
}

/**
 * Asks the program to end and kills it later. If git is killed at once, it leaves its lock files and half a clone
 * behind; if it is asked, it removes them. On Windows, a program cannot be asked.
 */
export function stopSoftly(
  child: ChildProcess,
  host: ProgramHost,
  { asGroup }: { asGroup: boolean },
): Promise<void> | void {
  if (host.platform === 'win32') return killWindowsTree(child, host);
  const send = (signal: NodeJS.Signals) => {
    if (!asGroup) child.kill(signal);
    else if (child.pid !== undefined) signalGroup(child.pid, signal);
  };
  if (hasExited(child)) return send('SIGKILL');

  send('SIGTERM');
  return new Promise((resolve) => {
    const clearTimer = host.timers.after(SOFT_STOP_MS, () => {
      send('SIGKILL');
      resolve();
    });
    child.once('close', () => {
      clearTimer();
      resolve();
    });
  });
}

const hasExited = (child: ChildProcess) => child.exitCode !== null || child.signalCode !== null;

async function killWindowsTree(child: ChildProcess, host: ProgramHost): Promise<void> {
  // On Windows, the children of an exited process cannot be found, and its id is soon reused.
  if (child.pid === undefined || hasExited(child)) return;
  const taskkill = windowsSystemProgram('taskkill.exe', host.env);
  await runProgram(host, taskkill, ['/PID', String(child.pid), '/T', '/F'], TASKKILL_SECONDS);
  // If taskkill failed, at least the child itself is ended.
  child.kill('SIGKILL');
}
