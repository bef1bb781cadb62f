import { join } from 'node:path';
import type { DesktopShell, ShellPicture } from '../desktop-shell/desktop-shell';
import type { ProgramWindowSet } from '../windows/program-window-set';
import { offerMoveToApplications } from './move-to-applications';
import type { SecondLaunches } from './second-launches';

export interface LaunchParts {
  readonly shell: DesktopShell;
  readonly secondLaunches: SecondLaunches;
  readonly windows: Pick<ProgramWindowSet, 'programWindows' | 'openAWindow' | 'showMenuBarOver'>;
  icon(): ShellPicture;
  /** Starts to look for newer builds. */
  startUpdates?(): Promise<void>;
}

/**
 * The last step of the start: opens the first window. Returns false if the program was moved to the Applications
 * folder instead. It then quits and opens again from there.
 */
export async function launchProgram(parts: LaunchParts): Promise<boolean> {
  const { shell, secondLaunches, windows, icon, startUpdates } = parts;
  const { platform, packaged, userDataFolder, mac } = shell.program;
  if (mac && !packaged) mac.setDockIcon(icon());

  if (mac) {
    const offer = () =>
      offerMoveToApplications({
        platform,
        packaged,
        isInApplicationsFolder: mac.isInApplicationsFolder,
        moveToApplicationsFolder: mac.moveToApplicationsFolder,
        showMessageBox: (options) => shell.boxes.message(null, options),
        markerPath: join(userDataFolder, 'move-to-applications.json'),
      });
    const moved = await secondLaunches.holdWhile(offer).catch((error: unknown) => {
      console.warn('The offer to move to Applications failed.', error);
      return false;
    });
    if (moved) return false;
  }

  windows.openAWindow();
  startUpdates?.().then(
    // Only now is it known whether the Help Menu can offer to look for updates.
    () => windows.showMenuBarOver(windows.programWindows.lastUsed()),
    (error: unknown) => console.warn('The Desktop Update did not start.', error),
  );
  return true;
}
