import type { InstallerRun, RunInstaller } from './run-installer-apart';
import type { SelfUpdater } from './self-updater';
import { switchArguments } from './windows-installer';

/** Starts what puts a ready update in place, and remembers whether it did: the quit then starts nothing more. */
export interface WindowsUpdateStarts {
  started(): boolean;
  /** Answers whether the installer started. */
  installAtClose(reopen: boolean): boolean;
  /** Answers whether the Update Switch started. */
  switchTo(installerFile: string, reopen: boolean): Promise<boolean>;
}

export function windowsUpdateStarts(
  updater: Pick<SelfUpdater, 'install'>,
  { runInstaller, processId }: { runInstaller: RunInstaller; processId: number },
): WindowsUpdateStarts {
  let started = false;

  return {
    started: () => started,
    installAtClose(reopen) {
      if (!updater.install) {
        console.warn('The Windows updater can not start an installer.');
        return false;
      }
      started = updater.install({ reopen });
      return started;
    },
    async switchTo(installerFile, reopen) {
      let run: InstallerRun;
      try {
        run = runInstaller(installerFile, switchArguments(processId, reopen));
      } catch (error) {
        console.warn('The Update Switch did not start.', error);
        return false;
      }
      // Set before the answer: the program may quit meanwhile.
      started = true;
      if (await run.started) return true;
      started = false;
      console.warn('The Update Switch did not start.');
      return false;
    },
  };
}
