import type { ChildProcess } from 'node:child_process';
import type { ProgramHost } from './program-host';
import { hasLeftProcesses, killGroupsOf, signalGroup } from './process-groups';
import { windowsSystemProgram } from './program-paths';
import { runProgram } from './run-program';

/** How long git may tidy up after it was asked to end. */
export const SOFT_STOP_MS = 2_000;
const TASKKILL_SECONDS = 5;

/** Ends a child that leads a process group of its own, and every process that it started and that can be found. */
export function stopTree(child: ChildProcess, host: ProgramHost): Promise<void> | void {
  if (host.platform === 'win32') return killWindowsTree(child, host);
  if (child.pid !== undefined) killGroupsOf(child.pid, { hasExited: hasExited(child) });
}

/** Whether `stopTree` would still find a process that this child, which has exited, left behind. */
export async function leftProcesses(child: ChildProcess, host: ProgramHost): Promise<boolean> {
  return host.platform !== 'win32' && child.pid !== undefined && hasLeftProcesses(host, child.pid);
}

/**
 * Asks first and kills later. Git that is killed outright leaves its lock files and half a clone behind; asked, it
 * removes them. Windows has no way to ask.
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
  // Windows finds no children of a process that has exited, and soon gives its id to another.
  if (child.pid === undefined || hasExited(child)) return;
  const taskkill = windowsSystemProgram('taskkill.exe', host.env);
  await runProgram(host, taskkill, ['/PID', String(child.pid), '/T', '/F'], TASKKILL_SECONDS);
  // In case taskkill failed, at least the child itself goes.
  child.kill('SIGKILL');
}
