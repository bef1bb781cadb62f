import { randomUUID } from 'node:crypto';
import { rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { ShellProgram } from '../desktop-shell/desktop-shell';
import { runInstallerApart } from './run-installer-apart';
import type { WindowsInstallationParts } from './windows-update-installation';

/** The parts of the running program that the update on Windows needs. */
export function windowsInstallationParts(program: ShellProgram): WindowsInstallationParts {
  return {
    whenQuitting: (listener) => program.onEnded(listener),
    quit: () => program.quit(),
    runInstaller: runInstallerApart,
    canPrepare: () => canWriteIn(dirname(program.executablePath)),
    processId: process.pid,
    wait: (ms) => wait(ms),
  };
}

/**
 * Creates a file to find out whether that is allowed, because Windows ignores the folder's own permissions when it is
 * only asked for write access.
 */
async function canWriteIn(folder: string): Promise<boolean> {
  const probe = join(folder, `.${randomUUID()}`);
  try {
    await writeFile(probe, '');
    await rm(probe, { force: true });
    return true;
  } catch {
    return false;
  }
}
