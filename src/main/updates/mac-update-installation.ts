import type { ReadyUpdate } from '../../shared/ready-update';
import type { MacProgram } from '../desktop-shell/desktop-shell';
import type { SelfUpdater } from './self-updater';
import type { UpdateInstallation } from './update-installation';

/**
 * macOS: the system's own updater verifies the build and keeps it until the program quits. The self-updater reports
 * its download earlier, so an update is only ready when both have reported it.
 */
export function macUpdateInstallation(
  updater: Pick<SelfUpdater, 'quitAndInstall'>,
  { onUpdateHeld }: Pick<MacProgram, 'onUpdateHeld'>,
): UpdateInstallation {
  let downloaded: { readonly version: string; readonly report: (update: ReadyUpdate) => void } | undefined;
  let reported: string | undefined;
  let held = false;

  const reportIfDue = () => {
    if (!downloaded || !held || downloaded.version === reported) return;
    reported = downloaded.version;
    downloaded.report({ version: reported, way: 'prepared' });
  };

  onUpdateHeld(() => {
    held = true;
    reportIfDue();
  });

  return {
    installsOnQuitByItself: true,
    wayWhileDownloading: () => 'prepared',
    whenDownloaded({ version }, report) {
      // The system's updater still has the build that was reported before.
      if (reported !== undefined && reported !== version) held = false;
      downloaded = { version, report };
      reportIfDue();
    },
    // The system's updater has its own copy, so the update cannot get lost.
    forgetIfGone: () => false,
    async restart() {
      updater.quitAndInstall();
      return true;
    },
  };
}
