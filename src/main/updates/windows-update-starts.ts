import type { InstallerRun, RunInstaller } from './run-installer-apart';
import type { SelfUpdater } from './self-updater';
import { switchArguments } from './windows-installer';

/**
 * Starts the installation of a ready update, and remembers whether it has started. If so, nothing else is started when
 * the program quits. The Update Switch is the installer, started so that it replaces the program with a prepared build.
 */
export function windowsUpdateStarts(
  updater: Pick<SelfUpdater, 'install'>,
  { runInstaller, processId }: { runInstaller: RunInstaller; processId: number },
) {
  let started = false;

  return {
    started: () => started,
    /** Returns whether the installer started. */
    installAtClose(reopen: boolean): boolean {
      if (!updater.install) {
        console.warn('The Windows updater can not start an installer.');
        return false;
      }
      started = updater.install({ reopen });
      return started;
    },
    /** Returns whether the Update Switch started. */
    async switchTo(installerFile: string, reopen: boolean): Promise<boolean> {
      let run: InstallerRun;
      try {
        run = runInstaller(installerFile, switchArguments(processId, reopen));
      } catch (error) {
        console.warn('The Update Switch did not start.', error);
        return false;
      }
      // Set before it is known whether it started, because the program may quit meanwhile.
      started = true;
      if (await run.started) return true;
      started = false;
      console.warn('The Update Switch did not start.');
      return false;
    },
  };
}
