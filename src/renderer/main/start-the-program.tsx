import { clearKeptRowFilters } from '@velmora/core/custom-table/row-filter/row-filter-memory';
import { logError } from '@velmora/core/http/log-error';
import { clearImageEditorDraft } from '@velmora/core/media-editor/image-editor-draft';
import { createBrowserLocalMemory } from '@velmora/core/web/platform/browser-local-memory';
import { createOwnerCopyStore } from '@velmora/core/web/owner-copy/owner-copy-store';
import { systemTimers } from '@velmora/core/time/timers';
import type { StartUpData } from '@velmora/core/web/start-up/start-up-data';
import { themeStore } from '@velmora/core/web/theme/theme';
import { answerOtherWindows, maySignOut } from '@velmora/core/web/leave/may-sign-out';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { NeedsConnectionScreen } from '@velmora/shell/screens/needs-connection-screen';
import { Spinner } from '@velmora/ui/status/spinner';
import { createRoot } from 'react-dom/client';
import { BUILD_NUMBER } from '../../shared/build-number';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import { applyDesktopBootOutcome, bootDesktop } from '../boot/boot-desktop';
import { desktopBootHandlers } from '../boot/desktop-boot-handlers';
import { createDesktopDeviceClearing } from '../boot/device-clearing';
import { desktopSignOut } from '../boot/desktop-sign-out';
import { endOnTheLoginScreen } from '../boot/end-on-the-login-screen';
import { createRefusalScreens, type RefusalScreens } from '../boot/refusal-screens';
import { createWordsOfAllWindows } from '../boot/words-of-all-windows';
import { startSiteRequests } from '../boot/start-site-requests';
import { tellWhoIsSignedIn } from '../built-in-browser/browser-profile';
import { configureDesktopChat } from '../chat/configure-desktop-chat';
import { systemAskToConfirm } from '../chat/system-boxes';
import { createComputerParts } from '../computer-parts/create-computer-parts';
import { clearKeptPictures, registerKeptPictures } from '../kept-pictures/kept-pictures';
import { drawTitleBar } from '../title-bar/draw-title-bar';
import { followThePageTheme } from '../title-bar/follow-the-page-theme';
import { createShellRail } from '../title-bar/shell-rail';
import { createWindowRoot, type WindowRoot } from '../title-bar/window-root';
import { readDesktopBridge } from './desktop-bridge';
import { readSiteAddress } from './site-address';

/**
 * Creates the parts of the page, each once, and passes them to the code that needs them.
 *
 * A running page never switches to another person. After a sign-in or a sign-out, the page loads a new address, and
 * all of this runs again.
 */
export async function startTheProgram(): Promise<void> {
  const container = document.getElementById('desktop-app');
  if (!container) return logError('Desktop app container not found');

  themeStore.getState().initTheme();
  registerKeptPictures();
  const bridge = readDesktopBridge();

  const shellRail = createShellRail();
  drawTitleBar(bridge, shellRail);
  followThePageTheme(themeStore, bridge.systemTheme);
  const windowRoot = createWindowRoot(() => createRoot(container));
  const screens = createRefusalScreens({ windowRoot, shellRail, updates: bridge.updates, reload });

  const stopWaiting = systemTimers.after(SHOW_WAITING_AFTER_MS, () => windowRoot.draw(<StartWaits />));
  try {
    await showTheFirstScreen({ bridge, windowRoot, screens, shellRail });
  } catch (error) {
    // This happens, for example, if the site returns an error.
    logError('[start] the program did not start:', error);
    windowRoot.draw(<NeedsConnectionScreen onRetry={reload} />);
  } finally {
    stopWaiting();
  }
}

/** Most starts have ended before this time. */
const SHOW_WAITING_AFTER_MS = 1_500;

const StartWaits = () => (
  <main role="status" className="flex h-full items-center justify-center gap-2 bg-canvas text-muted">
    <Spinner size="4" tone="quiet" />
    正在連線…
  </main>
);

interface WindowParts {
  bridge: VelmoraDesktop;
  windowRoot: WindowRoot;
  screens: RefusalScreens;
  shellRail: ReturnType<typeof createShellRail>;
}

async function showTheFirstScreen({ bridge, windowRoot, screens, shellRail }: WindowParts): Promise<void> {
  const siteAddress = readSiteAddress();
  const site = await startSiteRequests({ siteAddress, build: BUILD_NUMBER, bridge, screens });
  const { tokens, http, connectivity } = site;
  // Must happen before the shell is drawn. Otherwise, if the sign-in ends without a shell, this person's Browser
  // Profile would not be deleted.
  const owner = tokens.current()?.ownerId;
  if (owner) tellWhoIsSignedIn(bridge.builtInBrowser, owner);
  const chat = configureDesktopChat({
    tokens,
    http,
    fetch: site.fetch,
    siteAddress,
    window: bridge.window,
    programWindows: bridge.programWindows,
  });

  const localMemory = createBrowserLocalMemory();
  const startUpCopy = createOwnerCopyStore<StartUpData>('start-up');
  const computer = createComputerParts({ bridge, http, tokens, connectivity });
  const deviceClearing = createDesktopDeviceClearing({
    localMemory,
    closeOtherWindows: () => bridge.programWindows.closeOthers(),
    stopForgettingEnvironments: () => computer.goneEnvironments.pause(),
    stopBackgroundCommands: () => bridge.backgroundCommands.stopAll(),
    stopScreenRecordings: () => bridge.screenRecordings.stopAll(),
    clearBuiltInBrowser: () => bridge.builtInBrowser.clearProfile(),
    startUpCopy,
    chatConfigCopy: createOwnerCopyStore('chat-config'),
    thisComputerCopy: computer.thisComputerCopy,
    async clearLocalWorkspaceStore() {
      const { clearPageLocalWorkspaceStore } =
        await import('@velmora/sync/web/clear-page-local-workspace-store');
      await clearPageLocalWorkspaceStore();
    },
    clearKeptPictures,
    clearTaskbarCount: () => bridge.taskbar.show({ count: 0 }),
    clearImageEditorDraft: () => clearImageEditorDraft(localMemory),
    clearKeptRowFilters: () => clearKeptRowFilters(localMemory),
    async clearKeptAnswers() {
      const { clearKeptAnswers } = await import('../computer-parts/kept-answers');
      clearKeptAnswers(localMemory);
    },
    forgetUnsentEdits: () => pageUnsavedWork.forgetUnsent(),
    async clearPendingChildBlocks() {
      const { windowChildBlocks } = await import('@velmora/core/web/document/window-child-blocks');
      windowChildBlocks.resetQueuedChildBlocks();
    },
    async deleteDatabases() {
      const { deleteWebDatabaseFile } = await import('@velmora/sync/web/delete-web-database-file');
      for (const { name } of await indexedDB.databases()) if (name) await deleteWebDatabaseFile(name);
    },
  });

  const goTo = (address: string) => location.assign(address);
  const words = createWordsOfAllWindows();
  const signOut = () =>
    desktopSignOut({
      tokens,
      deviceClearing,
      answerTheAgent: computer.answerBeforeSignOut,
      goTo,
    });
  const askAndSignOut = async () => {
    if (await maySignOut(systemAskToConfirm(bridge.window))) await signOut();
  };
  answerOtherWindows();
  screens.offerVerifyPhone({ http, signOut: askAndSignOut });
  words.onEndElsewhere(() => void tokens.clear().catch(() => {}));
  const endingUnderWay = endOnTheLoginScreen({
    tokens,
    deviceClearing,
    async wordsAreCopied() {
      const { wordsOfAllWindowsAreCopied } = await import('../boot/once-words-are-copied');
      await wordsOfAllWindowsAreCopied(screens.toasts(), words);
    },
    goTo,
  });

  await words.clearFirst(deviceClearing.finish);
  // The Login Screen sends no requests and needs no code of the workspace. For a signed-in person, that code is
  // loaded while the site responds.
  if (tokens.current()) void import('../boot/signed-in-handlers').then((code) => code.loadTheFirstApp());
  const outcome = await bootDesktop({ tokens, http, startUpCopy, connectivity, localMemory });
  // If the sign-in has ended meanwhile, the page is about to reload. If the Login Screen were drawn before that, the
  // person could begin a sign-in that the reload would interrupt.
  const ending = endingUnderWay();
  if (ending) return ending;
  await applyDesktopBootOutcome(
    outcome,
    desktopBootHandlers({
      siteAddress,
      bridge,
      windowRoot,
      screens,
      site,
      computer,
      chat,
      shellRail,
      localMemory,
      deviceClearing,
      signOut,
      askAndSignOut,
      goTo,
      reload,
    }),
  );
}

const reload = () => location.reload();
