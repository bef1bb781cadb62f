import { join } from 'node:path';
import PROGRAM_ICON from '@velmora/core/brand/program-icon.png?inline';
import { isThemeMode } from '@velmora/core/look/theme-mode';
import { systemTimers } from '@velmora/core/time/timers';
import { BRIDGE_CHANNELS } from '../shared/bridge-channels';
import { BUILD_NUMBER } from '../shared/build-number';
import type { ReadyUpdate } from '../shared/ready-update';
import { createAppSchemeHandler } from './app-scheme/app-scheme-handler';
import { desktopContentSecurityPolicy } from './app-scheme/content-security-policy';
import { createFileSaving } from './bridge/file-saving';
import { registerBridgeHandlers } from './bridge/register-bridge-handlers';
import { carriedOutBrowserKinds } from './built-in-browser/browser-runner/browser-kinds';
import { startBuiltInBrowser } from './built-in-browser/built-in-browser-start';
import { type InstalledChrome, startSeparateChrome } from './built-in-browser/separate-chrome';
import type { DesktopShell } from './desktop-shell/desktop-shell';
import { tellFailedDownloads } from './files/tell-failed-downloads';
import { launchProgram } from './launch/launch-program';
import { createSecondLaunches } from './launch/second-launches';
import { createProgramMenus } from './menus/program-menus';
import { createOpenOutside } from './open-outside';
import { createSignInReceiver } from './sign-in/sign-in-receiver';
import { createTokenVault } from './sign-in/token-vault';
import { NO_UPDATES } from './updates/desktop-updates';
import type { SelfUpdater } from './updates/self-updater';
import { startDesktopUpdates, type UpdateParts } from './updates/start-desktop-updates';
import { startBelongsToUpdateSwitch } from './updates/update-switch-start';
import { windowsInstallationParts } from './updates/windows-installation-parts';
import { createProgramWindowSet } from './windows/program-window-set';
import { createWindowControls } from './windows/window-controls';
import { startScreenRecording } from './work-folder/recording/start-screen-recording';
import { startComputer } from './work-folder/start-computer';
import { workFolderBridgeParts } from './work-folder/work-folder-bridge-parts';

export interface ProgramOptions {
  /** The origin of the site that the program uses, without a "/" at its end. */
  readonly siteAddress: string;
  /** The folder of the built pages. */
  readonly pageFolder: string;
  /** GitHub's origin. In development and tests, that of a git server on this computer. */
  readonly gitHubBase?: string | undefined;
  /** The folder in which new Environments get their folders, if it is not the person's home folder. */
  readonly home?: string | undefined;
  /** The browser that the agent controls, if it is not Google Chrome. */
  readonly chrome?: InstalledChrome | undefined;
  /** Loads the self-updater. Without this function, the program does not update itself. */
  selfUpdater?(): Promise<SelfUpdater>;
}

/**
 * Runs the main process on the given desktop shell. Settles when the first window is open. Returns false if this start
 * ends at once: the program may already be running for this user, and then comes to the front, or an Update Switch may
 * be replacing it.
 */
export async function startProgram(shell: DesktopShell, options: ProgramOptions): Promise<boolean> {
  const { siteAddress, pageFolder, selfUpdater } = options;
  const { program } = shell;

  // Must come first, while the process has no open file in the folder that the switch moves.
  if (startBelongsToUpdateSwitch(program)) {
    program.endNow();
    return false;
  }
  program.declareScheme('app');
  if (!program.takeTheOneInstance()) {
    program.endNow();
    return false;
  }

  const openOutside = createOpenOutside((address) => program.openOutside(address));
  const icon = () => program.pictureOf(PROGRAM_ICON);
  const windowSet = createProgramWindowSet({ shell, openOutside, icon, timers: systemTimers });
  const { programWindows } = windowSet;
  let desktopUpdate = NO_UPDATES;
  const bringToFront = () => windowSet.bringToFront(programWindows.lastUsed());

  let keepsRunning = true;
  const secondLaunches = createSecondLaunches(
    (listener) => program.onLaterStart(listener),
    () => keepsRunning && bringToFront(),
  );
  // If the program is started again before the first window is open, that would otherwise open a second one.
  await secondLaunches.holdWhile(async () => {
    await program.whenReady();

    program.serveScheme(
      'app',
      createAppSchemeHandler({
        pageFolder,
        siteAddress,
        contentSecurityPolicy: desktopContentSecurityPolicy(siteAddress),
        readAsResponse: (filePath) => program.readAsResponse(filePath),
      }),
    );
    tellFailedDownloads(shell, programWindows.lastUsed);
    const windowControls = createWindowControls();
    const chrome = startSeparateChrome({ program, siteAddress, installed: options.chrome });
    const computer = startComputer({
      program,
      siteAddress,
      findChrome: chrome.findChrome,
      browserKinds: carriedOutBrowserKinds,
    });
    const recording = startScreenRecording(shell);
    const browser = startBuiltInBrowser({
      chrome,
      computer: computer.computer,
      siteKey: computer.siteKey,
      siteClock: computer.siteClock,
      windows: programWindows.all,
      platform: program.platform,
      siteAddress,
    });
    const { menuBar, titleBarMenus } = createProgramMenus({
      shell,
      siteAddress,
      openOutside,
      updates: () => desktopUpdate,
      windowControls,
      windows: windowSet,
      timers: systemTimers,
    });
    // On macOS, the menus are shown before the first window opens.
    windowSet.attachMenuBar(menuBar);
    windowSet.showMenuBarOver(undefined);

    registerBridgeHandlers(shell.bridge, {
      receiver: createSignInReceiver({
        siteAddress,
        openOutside,
        browserUser: program.browserUser,
        bringToFront,
        timers: systemTimers,
      }),
      vault: createTokenVault(join(program.userDataFolder, 'sign-in.bin'), shell.secrets),
      forgetTheWeb: () =>
        program.forgetTheWeb().catch((error: unknown) => {
          console.warn('The cached responses of the site were not deleted.', error);
        }),
      updates: () => desktopUpdate,
      files: createFileSaving(),
      windows: programWindows,
      alertingWindow: windowSet.alertingWindow,
      bringToFront: windowSet.bringToFront,
      regainKeyboard: windowSet.regainKeyboard,
      openWindow: (from) => void windowSet.openAWindow(from),
      taskbar: windowSet.taskbar,
      windowControls,
      titleBarMenus,
      menuBar,
      pageActions: windowSet.pageActionsOf,
      followPageTheme(mode) {
        if (isThemeMode(mode)) program.setTheme(mode);
      },
      ...workFolderBridgeParts({
        shell,
        computer,
        recording,
        searchWorker: join(pageFolder, '../main/search-worker.cjs'),
        gitHubBase: options.gitHubBase,
        home: options.home,
      }),
      ...browser.bridgeParts,
    });
    shell.windows.onMade((window) =>
      window.onClosed(() => {
        browser.working.windowClosed(window);
        if (programWindows.all().every((open) => open === window || open.isDestroyed()))
          recording.closeWindows();
      }),
    );
    // The program also quits on macOS, where programs usually keep running without a window.
    program.onAllWindowsClosed(() => {
      if (!desktopUpdate.isRestarting()) program.quit();
    });

    keepsRunning = await launchProgram({
      shell,
      secondLaunches,
      windows: windowSet,
      icon,
      ...(selfUpdater && {
        async startUpdates() {
          desktopUpdate = await startDesktopUpdates(updateParts(selfUpdater));
        },
      }),
    });
  });
  return true;

  function updateParts(updater: () => Promise<SelfUpdater>): UpdateParts {
    const tellPages = (update: ReadyUpdate | null) => {
      for (const { page } of programWindows.all()) page.send(BRIDGE_CHANNELS.updateReady, update);
    };
    return {
      updater,
      siteAddress,
      buildNumber: BUILD_NUMBER,
      platform: program.platform,
      packaged: program.packaged,
      windows: windowsInstallationParts(program),
      mac: program.mac,
      onReady: tellPages,
      onWithdrawn: () => tellPages(null),
      openAWindow: () => void windowSet.openAWindow(),
      closeWindowsThen: windowSet.windowCloseThen.closeWindowsThen,
      timers: systemTimers,
    };
  }
}
