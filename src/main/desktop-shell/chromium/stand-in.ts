import { homedir, release } from 'node:os';
import { join } from 'node:path';
import { isWebAddress } from '@velmora/core/text/is-web-address';
import { createListeners } from '@velmora/core/async/listeners';
import type {
  BridgeSender,
  DesktopShell,
  Display,
  MacProgram,
  PageKey,
  Point,
  ShellPicture,
  ShellWindow,
  Size,
  ThemeMode,
} from '../desktop-shell';
import { PAGE_HOST, PAGE_ORIGIN } from './addresses';
import { type BoxControls, createBoxes } from './boxes';
import { createChosenFiles } from './chosen-files';
import { type Browser, startBrowser } from './browser';
import { type Downloads, followDownloads } from './downloads';
import { createEnding } from './ending';
import { localFileResponse } from './local-file';
import { type LivePicture, type PicturedPage, startLivePicture } from './live-picture';
import { createMenus, type StandInMenus } from './menus';
import { createOneInstance } from './one-instance';
import { createOpenWindows } from './open-windows';
import type { PageSurroundings } from './page';
import { type PageServer, type SchemeHandler, startPageServer } from './page-server';
import { isRoot, NOBODY, profileFolderOf } from './profile-folder';
import { createScreens, displayOfSize } from './screens';
import { createSealedSecrets } from './sealed-secrets';
import type { Tab } from './tab';
import { followTargets, type Targets } from './targets';
import { createWindow, type StandInWindow } from './window';

export interface StandInSettings {
  /** The system on which the program believes it is running. */
  system: 'windows' | 'macos' | 'linux';
  packaged: boolean;
  version: string;
  /** The program's own file, instead of that of Node.js. Only for tests. */
  executablePath?: string;
  userDataFolder: string;
  downloadsFolder?: string;
  /** The source of the built script that runs in every page. */
  pageScript: string;
  /** The installed Chromium. */
  chromium: string;
  /** The computer's own screen, or the size of a simulated one. */
  screen: 'real' | Size;
  /** Who answers the dialogs: a person in front of the page, or a test. */
  answeredBy: 'person' | 'test';
  /** Blocks the pages' access to other computers. */
  offline?: boolean;
  /** Allows other programs on this computer to control the browser. For tests and developers. */
  openToDebuggers?: boolean;
  /** Additional command-line switches for Chromium. Only for tests. */
  moreSwitches?: readonly string[];
  /** Ends the process. */
  exit(code: number): void;
  /** Prints a message for the person who started the program. */
  say(words: string): void;
}

export interface StandIn {
  shell: DesktopShell;
  controls: StandInControls;
}

/** Lets tests do and see what a person does and sees outside the pages. */
export interface StandInControls {
  readonly boxes: BoxControls;
  readonly menus: Pick<StandInMenus, 'shown' | 'choose'>;
  /** What the program last told the system. */
  readonly told: Told;
  /** Sets whether the computer has a secret store. */
  setSecretStore(isThere: boolean): void;
  overlayOf(window: ShellWindow): string | undefined;
  /** Presses a key in the focused element of the window. */
  press(window: ShellWindow, key: Partial<PageKey>): Promise<void>;
  /** Clicks at a point of the window's content. */
  click(window: ShellWindow, at: Point): Promise<void>;
  /** Ends the process of the window's page. */
  crash(window: ShellWindow): Promise<void>;
  /** Returns a screenshot of the page as PNG. */
  pictureOf(window: ShellWindow): Promise<Buffer>;
  /** Returns an address at which any browser can show and use the program. */
  showLivePicture(port?: number): Promise<string>;
  /** Returns the address at which a debugger can connect to the browser. */
  debuggingAddress(): Promise<string>;
  /** Ends the program at once, without asking anybody. */
  end(): Promise<void>;
}

interface Told {
  theme: ThemeMode;
  badgeCount: number;
  dockBadge: string;
  clipboard: string;
  /** Addresses opened in the computer's own browser. */
  openedOutside: string[];
}

/** Always the same port if it is free, so that it can be forwarded to another computer permanently. */
const LIVE_PICTURE_PORT = 8788;

const PLATFORMS = { windows: 'win32', macos: 'darwin', linux: 'linux' };

/** The permissions that the program's pages have without asking. */
const PERMISSIONS = [
  'audioCapture',
  'clipboardReadWrite',
  'clipboardSanitizedWrite',
  'displayCapture',
  'durableStorage',
  'notifications',
];

interface Running {
  server: PageServer;
  browser: Browser;
  targets: Targets;
  downloads: Downloads;
}

/**
 * Creates the stand-in for Electron: it runs the same main process on plain Node, and shows its pages in an installed
 * Chromium. It is for development and tests where Electron cannot start, and is never shipped.
 */
export function createStandIn(settings: StandInSettings): StandIn {
  const { system, userDataFolder, screen, say } = settings;
  const platform = PLATFORMS[system];
  const isMac = system === 'macos';
  const hasScreen = screen === 'real';
  const profileFolder = profileFolderOf(userDataFolder);
  let displays: Display[] = [displayOfSize(screen === 'real' ? { width: 1280, height: 800 } : screen)];
  let running: Running | undefined;
  let ready: Promise<void> | undefined;
  let isEnding = false;
  let allEnded: Promise<void> | undefined;
  let livePicture: LivePicture | undefined;
  let hasSecretStore = true;
  let zoomLevel = 0;
  let schemeHandler: SchemeHandler | undefined;

  const told: Told = { theme: 'system', badgeCount: 0, dockBadge: '', clipboard: '', openedOutside: [] };
  const laterStart = createListeners();
  const updateHeld = createListeners();
  const downloadFailed = createListeners<[name: string]>();
  const answerers = new Map<string, (value: unknown, sender: BridgeSender) => unknown>();
  const channelListeners = new Map<string, ReturnType<typeof createListeners<[unknown, BridgeSender]>>>();

  const windows = createOpenWindows();
  const screens = createScreens(() => displays, windows.all);
  const boxes = createBoxes(settings.answeredBy === 'person', windows.front);
  const chosenFiles = createChosenFiles();
  const menus = createMenus(isMac, windows.front, (point) => screens.setPointer(point));
  const oneInstance = createOneInstance(userDataFolder, laterStart.tell, () => ({
    startedIn: process.cwd(),
    address: livePicture?.address,
  }));
  const ending = createEnding(windows.all, end);

  const surroundings: PageSurroundings = {
    zoomLevel: () => zoomLevel,
    setZoomLevel(level) {
      zoomLevel = level;
      for (const window of windows.all()) window.zoomed();
    },
    download: (address, name) => running?.downloads.save(address, name),
    answererOf: (channel) => answerers.get(channel),
    handle: (channel, value, sender) => channelListeners.get(channel)?.tell(value, sender),
  };

  async function start(): Promise<void> {
    const server = await startPageServer({
      handler: () => schemeHandler,
      isTaken(question) {
        const window = windows.all().find(({ key }) => key === question.page.split('/')[0]);
        const page = window?.pageOfKey(question.page);
        if (!window || !page) return false;
        return page.takes(question) || (question.kind === 'key' && menus.takeKey(question, window));
      },
    });
    const toPages = `MAP ${PAGE_HOST} 127.0.0.1:${server.port}`;
    const browser = await startBrowser({
      executable: settings.chromium,
      profileFolder,
      screen,
      // Without the second rule, the addresses of this computer would be blocked too.
      hostRules: settings.offline ? `${toPages}, MAP 127.0.0.1 127.0.0.1, MAP * ~NOTFOUND` : toPages,
      openToDebuggers: settings.openToDebuggers ?? false,
      moreSwitches: settings.moreSwitches ?? [],
    });
    void browser.protocol.ended.then(() => {
      if (isEnding) return;
      say('The browser ended, and the program with it.');
      settings.exit(1);
    });
    const root = browser.protocol.browser;
    // Without an expiry, the cookie would be deleted with the program's last window, and the next window could load
    // no page.
    const expires = Date.now() / 1000 + 365 * 24 * 60 * 60;
    await root.send('Storage.setCookies', {
      cookies: [{ ...server.cookie, url: `${PAGE_ORIGIN}/`, httpOnly: true, sameSite: 'Strict', expires }],
    });
    await root.send('Browser.grantPermissions', { origin: PAGE_ORIGIN, permissions: PERMISSIONS });
    const targets = await followTargets(browser, hasScreen);
    const downloads = await followDownloads({
      browser: root,
      browserFolder: join(profileFolder, 'downloads'),
      downloadsFolder: settings.downloadsFolder ?? join(homedir(), 'Downloads'),
      askWhere: boxes.askWhere,
      tellFailed: downloadFailed.tell,
    });
    running = { server, browser, targets, downloads };
    if (hasScreen) displays = [await readScreen(targets)];
  }

  function end(): Promise<void> {
    return (allEnded ??= endAll());
  }

  async function endAll(): Promise<void> {
    isEnding = true;
    livePicture?.close();
    oneInstance.release();
    await running?.browser.close();
    await running?.server.close();
    await chosenFiles.end();
    settings.exit(0);
  }

  async function followTheme({ session }: Tab): Promise<void> {
    const value = told.theme === 'system' ? '' : told.theme;
    await session.send('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-color-scheme', value }] });
  }

  function picturedPages(): PicturedPage[] {
    const own = windows.all().flatMap((window) => {
      const tab = window.tab();
      return tab && window.isVisible()
        ? [{ id: tab.topFrame, title: window.title(), session: tab.session }]
        : [];
    });
    const outside = [...(running?.targets.outsidePages.values() ?? [])];
    return [...own, ...outside.map((page) => ({ ...page, title: `瀏覽器：${page.title}`, isOutside: true }))];
  }

  async function askForReadableFile(window: ShellWindow): Promise<string | null> {
    const path = await boxes.askForFile(window);
    if (!path) return null;
    return chosenFiles.openToBrowser(path).catch(async () => {
      await boxes.message(window, { type: 'warning', message: `無法讀取「${path}」。`, buttons: ['確定'] });
      return null;
    });
  }

  const frontPage = () => ({ front: windows.front()?.tab()?.topFrame, raised: windows.raised() });

  const mac: MacProgram = {
    setDockBadge(text) {
      told.dockBadge = text;
    },
    setDockIcon: () => undefined,
    becomeActive: () => undefined,
    isInApplicationsFolder: () => true,
    moveToApplicationsFolder: () => false,
    onUpdateHeld: updateHeld.on,
  };

  const shell: DesktopShell = {
    program: {
      platform,
      packaged: settings.packaged,
      version: settings.version,
      shell: { name: 'Chromium stand-in', version: settings.version },
      browserEngine: {
        name: 'Chromium',
        get version() {
          return running?.browser.version ?? '';
        },
      },
      systemVersion: release(),
      executablePath: settings.executablePath ?? process.execPath,
      userDataFolder,
      declareScheme: () => undefined,
      takeTheOneInstance: oneInstance.take,
      onLaterStart: laterStart.on,
      endNow() {
        // Never settles, because nothing of this program may start while it reports its start to the running one.
        ready = new Promise(() => undefined);
        void oneInstance.announced().then(() => settings.exit(0));
      },
      whenReady: () => (ready ??= start()),
      serveScheme(_name, handler) {
        schemeHandler = handler;
      },
      readAsResponse: localFileResponse,
      async forgetTheWeb() {
        const session = windows.front()?.tab()?.session;
        if (!running || !session) return;
        await session.send('Network.clearBrowserCache');
        const { cookies } = await running.browser.protocol.browser.send<{
          cookies: { name: string; domain: string; path: string }[];
        }>('Storage.getCookies');
        for (const { name, domain, path } of cookies) {
          // Without this cookie, the page server refuses the program's own pages.
          if (domain !== PAGE_HOST) await session.send('Network.deleteCookies', { name, domain, path });
        }
      },
      onDownloadFailed: downloadFailed.on,
      quit: ending.quit,
      onQuitAsked: ending.onQuitAsked,
      onLastMoment: ending.onLastMoment,
      onEnded: ending.onEnded,
      onAllWindowsClosed: ending.onAllWindowsClosed,
      browserUser: isRoot() ? NOBODY : undefined,
      fetch,
      async openOutside(address) {
        told.openedOutside.push(address);
        say(`Opened outside the program: ${address}`);
        if (isWebAddress(address)) await running?.targets.openOutside(address);
      },
      setTheme(mode) {
        told.theme = mode;
        for (const window of windows.all()) {
          const tab = window.tab();
          if (tab) followTheme(tab).catch(() => undefined);
        }
      },
      pictureOf: (source): ShellPicture => ({ isEmpty: source === '' }),
      writeToClipboard(text) {
        told.clipboard = text;
        const session = windows.front()?.tab()?.session;
        const expression = `navigator.clipboard.writeText(${JSON.stringify(text)})`;
        session?.send('Runtime.evaluate', { expression, userGesture: true }).catch(() => undefined);
      },
      setBadgeCount(count) {
        told.badgeCount = count;
      },
      mac: isMac ? mac : undefined,
    },

    secrets: createSealedSecrets(join(userDataFolder, 'stand-in-key'), () => hasSecretStore),

    bridge: {
      answer: (channel, work) => void answerers.set(channel, work),
      listen(channel, listener) {
        const ofChannel = channelListeners.get(channel) ?? createListeners<[unknown, BridgeSender]>();
        channelListeners.set(channel, ofChannel);
        return ofChannel.on(listener);
      },
    },

    windows: {
      make(options) {
        if (!running) throw new Error('A window is made once the program is ready.');
        const window = createWindow(options, {
          targets: running.targets,
          browser: running.browser.protocol.browser,
          hasScreen,
          script: settings.pageScript,
          platform,
          surroundings,
          displayOf: screens.displayOf,
          onFocus: windows.bringForward,
          onHidden: windows.sendBack,
          onClosed: windows.remove,
          onOpened: followTheme,
          onPointer: screens.setPointer,
          objection: (page) => {
            const answer = boxes.inPlace(page.leaves);
            if ('leaves' in answer && !answer.leaves) ending.stayed();
            return answer;
          },
          answerDialog: boxes.answerDialog,
          askForFile:
            settings.answeredBy === 'test' || (hasScreen && !isRoot()) ? undefined : askForReadableFile,
          toggleDeveloperTools: () =>
            say('Developer tools: start with VELMORA_DEBUG=1 and open chrome://inspect in a browser.'),
        });
        windows.add(window);
        return window;
      },
      makeView: (window, pageSettings) => (window as StandInWindow).makeView(pageSettings),
      onMade: windows.onMade,
    },
    menus,
    boxes,
    screens,
  };
  windows.onAllClosed(ending.windowClosed);

  return {
    shell,
    controls: {
      boxes: boxes.controls,
      menus,
      told,
      setSecretStore(isThere) {
        hasSecretStore = isThere;
      },
      overlayOf: (window) => (window as StandInWindow).overlay()?.words,
      async press(window, { key = '', alt, control, meta, shift }) {
        const { session } = await (window as StandInWindow).opened();
        const modifiers = (alt ? 1 : 0) + (control ? 2 : 0) + (meta ? 4 : 0) + (shift ? 8 : 0);
        const text = key === 'Enter' ? '\r' : key.length === 1 && !control && !meta ? key : undefined;
        await session.send('Input.dispatchKeyEvent', { type: 'keyDown', key, modifiers, text });
        await session.send('Input.dispatchKeyEvent', { type: 'keyUp', key, modifiers });
      },
      async click(window, { x, y }) {
        const { session } = await (window as StandInWindow).opened();
        const press = { x, y, button: 'left', clickCount: 1 };
        await session.send('Input.dispatchMouseEvent', { type: 'mouseMoved', x, y });
        await session.send('Input.dispatchMouseEvent', { type: 'mousePressed', ...press });
        await session.send('Input.dispatchMouseEvent', { type: 'mouseReleased', ...press });
      },
      async crash(window) {
        const { session } = await (window as StandInWindow).opened();
        // The page has crashed and cannot respond.
        session.send('Page.crash').catch(() => undefined);
      },
      async pictureOf(window) {
        const { session } = await (window as StandInWindow).opened();
        const { data } = await session.send<{ data: string }>('Page.captureScreenshot', { format: 'png' });
        return Buffer.from(data, 'base64');
      },
      async showLivePicture(port = LIVE_PICTURE_PORT) {
        livePicture ??= await startLivePicture(picturedPages, frontPage, port);
        return livePicture.address;
      },
      async debuggingAddress() {
        await ready;
        if (!running) throw new Error('The program is not ready.');
        return running.browser.debuggingAddress();
      },
      end: ending.endAtOnce,
    },
  };
}

/**
 * Reads the screen's size in a window that is then closed. This also closes the notice that the browser shows in its
 * first window.
 */
async function readScreen(targets: Targets): Promise<Display> {
  const target = await targets.openWindow({ width: 400, height: 300 });
  await target.session.send('Runtime.runIfWaitingForDebugger');
  const { result } = await target.session.send<{ result: { value: Display } }>('Runtime.evaluate', {
    expression: `({ id: 1, size: { width: screen.width, height: screen.height }, workArea:
      { x: screen.availLeft, y: screen.availTop, width: screen.availWidth, height: screen.availHeight } })`,
    returnByValue: true,
  });
  targets.close(target);
  return result.value;
}
