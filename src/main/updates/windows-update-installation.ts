import { existsSync, rmSync } from 'node:fs';
import type { ReadyUpdate, UpdateWay } from '../../shared/ready-update';
import { removeWhenFree } from '../files/when-free';
import type { Off } from '../desktop-shell/desktop-shell';
import { isIntact, isStillIntact } from './intact-download';
import type { RunInstaller } from './run-installer-apart';
import type { SelfUpdater, UpdateDownload } from './self-updater';
import type { UpdateInstallation } from './update-installation';
import { ALL_USERS, PREPARE_ARGUMENTS, PREPARED } from './windows-installer';
import { windowsUpdateStarts } from './windows-update-starts';

export interface WindowsInstallationParts {
  /** Called once with the program's exit code, when it quits. */
  whenQuitting(listener: (exitCode: number) => void): Off;
  quit(): void;
  readonly runInstaller: RunInstaller;
  /** Whether this person may write in the program's folder. */
  canPrepare(): Promise<boolean>;
  readonly processId: number;
  wait(ms: number): Promise<void>;
}

const PREPARE_TRIES = 3;
const PREPARE_RETRY_MS = 30_000;

/**
 * Windows: if the program was installed only for this person, the new build is prepared next to the running one, and
 * replaces it when the program ends. Otherwise, the installer runs when the program ends.
 */
export function windowsUpdateInstallation(
  updater: Pick<SelfUpdater, 'install'>,
  parts: WindowsInstallationParts,
): UpdateInstallation {
  const { whenQuitting, quit, runInstaller, canPrepare, processId, wait } = parts;
  const starts = windowsUpdateStarts(updater, { runInstaller, processId });
  let preparable = false;
  const askedPreparable = canPrepare().then(
    (can) => (preparable = can),
    () => false,
  );
  let allUsers = false;
  let ready: (ReadyUpdate & UpdateDownload) | undefined;
  let newest: string | undefined;
  let prepares: Promise<void> = Promise.resolve();

  whenQuitting((exitCode) => {
    if (!ready || starts.started() || exitCode !== 0 || !mayRun(ready)) return;
    if (ready.way === 'prepared') void starts.switchTo(ready.file, false);
    else starts.installAtClose(false);
  });

  /** Without its file, `forgetIfGone` withdraws the update, and the next check downloads it again. */
  function mayRun(download: UpdateDownload): boolean {
    if (isStillIntact(download)) return true;
    console.warn('The Desktop Update was changed after its download and was dropped.');
    if (keyOf(download) === newest) newest = undefined;
    rmSync(download.file, { force: true });
    return false;
  }

  /** Returns the installer's exit code, or -1 if it could not run. */
  async function runPrepare(download: UpdateDownload): Promise<number> {
    if (!mayRun(download)) return -1;
    try {
      return await runInstaller(download.file, PREPARE_ARGUMENTS, { lowPriority: true }).exited;
    } catch {
      return -1;
    }
  }

  /** Prepares a download. Returns undefined if a newer one has arrived meanwhile. */
  async function wayOf(download: UpdateDownload): Promise<UpdateWay | undefined> {
    if (!(await askedPreparable)) return 'install-at-close';
    for (let tries = 1; ; tries++) {
      if (keyOf(download) !== newest) return undefined;
      const exitCode = await runPrepare(download);
      if (keyOf(download) !== newest) return undefined;
      if (exitCode === PREPARED) return 'prepared';
      if (exitCode === ALL_USERS) {
        allUsers = true;
        return 'install-at-close';
      }
      if (tries >= PREPARE_TRIES) {
        console.warn(
          `The Desktop Update could not be prepared (${exitCode}); it is installed when the program closes.`,
        );
        return 'install-at-close';
      }
      await wait(PREPARE_RETRY_MS);
    }
  }

  async function prepare(download: UpdateDownload, report: (update: ReadyUpdate) => void): Promise<void> {
    if (keyOf(download) !== newest) return;
    // The file must be checked, because the installer runs with this person's rights, or with more if the program was
    // installed for all users.
    if (!(await isIntact(download))) {
      console.warn('The downloaded Desktop Update is damaged and was dropped.');
      if (keyOf(download) === newest) newest = undefined;
      await removeWhenFree(download.file);
      return;
    }
    const way = await wayOf(download);
    if (!way || keyOf(download) !== newest) return;
    ready = { ...download, way };
    report({ version: download.version, way });
  }

  return {
    installsOnQuitByItself: false,
    wayWhileDownloading: () => (preparable && !allUsers ? 'prepared' : 'install-at-close'),
    whenDownloaded(download, report) {
      if (keyOf(download) === newest) return;
      newest = keyOf(download);
      ready = undefined;
      prepares = prepares
        .then(() => prepare(download, report))
        .catch((error: unknown) => console.warn('The Desktop Update could not be prepared.', error));
    },
    forgetIfGone() {
      if (!ready || existsSync(ready.file)) return false;
      ready = newest = undefined;
      return true;
    },
    async restart() {
      if (!ready || !mayRun(ready)) return false;
      const started =
        ready.way === 'prepared' ? await starts.switchTo(ready.file, true) : starts.installAtClose(true);
      if (started) quit();
      return started;
    },
  };
}

const keyOf = ({ version, file }: UpdateDownload) => `${version}\n${file}`;
