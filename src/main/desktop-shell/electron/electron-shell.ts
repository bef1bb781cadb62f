/*
 * Puts Electron's main-process API behind the `DesktopShell` interface, so that callers handle
 * plain shell objects. Module-level weak maps link the windows, pages, views, menus and pictures
 * to their Electron counterparts, and are read when a call needs the real object. Event methods
 * such as `onFocused` add a listener through `subscribed` and return the function that removes it.
 * Named downloads and screen captures take two steps: a page method notes a name or a source, and
 * a handler on the default session picks it up later.
 */
import { basename, join } from 'node:path';
import { pathToFileURL } from 'node:url';
import {
  app,
  autoUpdater,
  BrowserWindow,
  clipboard,
  desktopCapturer,
  dialog,
  type Display as ElectronDisplay,
  type Event,
  type Input,
  ipcMain,
  type IpcMainEvent,
  type IpcMainInvokeEvent,
  Menu,
  nativeImage,
  type NativeImage,
  nativeTheme,
  net,
  protocol,
  type Result,
  safeStorage,
  screen,
  session,
  shell,
  systemPreferences,
  webContents,
  type WebContents,
  type WebContentsDidStartNavigationEventParams,
  WebContentsView,
  type WebContentsWillNavigateEventParams,
  type WebPreferences,
} from 'electron';
import { createListeners } from '@velmora/core/async/listeners';
import { bridgeAnswerOf } from '../../../shared/bridge-wire';
import { removeWhenFree } from '../../files/when-free';
import { PROGRAM_ID } from '../../updates/windows-installer';
import type {
  BridgeSender,
  DesktopShell,
  Display,
  MacProgram,
  MenuItem,
  Off,
  PageSettings,
  ShellBoxes,
  ShellBridge,
  ShellMenu,
  ShellMenus,
  ShellPage,
  ShellPicture,
  ShellProgram,
  ShellScreens,
  ShellSecrets,
  ShellView,
  ShellWindow,
  ShellWindows,
  WindowOptions,
} from '../desktop-shell';
import { freePathIn } from '../free-path-in';
import { besideTheArchive } from './beside-the-archive';

export interface ElectronShellOptions {
  /** The folder of the built bridge scripts, such as `index.cjs`. */
  bridgeScripts: string;
}

/**
 * The desktop shell on Electron, which people use. It should stay as simple as possible, because it cannot be tested
 * without a desktop.
 */
export function createElectronShell({ bridgeScripts }: ElectronShellOptions): DesktopShell {
  // When run from the sources, the program uses another site, and would clear the sign-in of an installed copy.
  if (!app.isPackaged) app.setPath('userData', `${app.getPath('userData')}-development`);
  // Windows groups taskbar buttons and assigns notifications by this id, so it has to match the id
  // of the installed shortcut.
  if (app.isPackaged && process.platform === 'win32') app.setAppUserModelId(PROGRAM_ID);
  // `createProgram` reads the user data folder at once, so the path must be changed before this
  // point. In the other order, `userDataFolder` would name the folder of the installed copy.
  return {
    program: createProgram(),
    secrets: createSecrets(),
    bridge: createBridge(),
    windows: createWindows(bridgeScripts),
    menus: createMenus(),
    boxes: createBoxes(),
    screens: createScreens(),
  };
}

const isMac = process.platform === 'darwin';

/** Adds a listener, and returns the function that removes it. */
function subscribed(step: (call: 'on' | 'off') => unknown): Off {
  // `step` runs now with 'on' and later with 'off', and both runs must pass the same function
  // object. That is why callers create `handle` outside the callback: one made inside it would be
  // new each time, and 'off' would remove nothing.
  step('on');
  return () => void step('off');
}

// ---------------------------------------------------------------------------- PROGRAM

/** The permissions that the program's own pages have without asking. Other pages have none. */
const OWN_PERMISSIONS = new Set([
  'clipboard-sanitized-write',
  'display-capture',
  'fullscreen',
  'local-network',
  'local-network-access',
  'loopback-network',
  'media',
  'notifications',
  'persistent-storage',
]);

function createProgram(): ShellProgram {
  // The plain fields are read once, when the shell is created. A later change of the user data
  // path would not show in `userDataFolder`.
  return {
    platform: process.platform,
    packaged: app.isPackaged,
    version: app.getVersion(),
    shell: { name: 'Electron', version: process.versions.electron },
    browserEngine: { name: 'Chromium', version: process.versions.chrome },
    systemVersion: process.getSystemVersion(),
    executablePath: app.getPath('exe'),
    userDataFolder: app.getPath('userData'),

    // Electron accepts this only before the app is ready, whereas `serveScheme` needs the ready
    // app.
    declareScheme(scheme) {
      // `standard` lets relative addresses resolve and gives the pages an origin with storage.
      // `secure` makes them a secure context, which service workers and media capture need.
      const privileges = {
        standard: true,
        secure: true,
        supportFetchAPI: true,
        stream: true,
        allowServiceWorkers: true,
        codeCache: true,
      };
      protocol.registerSchemesAsPrivileged([{ scheme, privileges }]);
    },
    // False means that another copy holds the lock. That copy then gets `second-instance`, which
    // `onLaterStart` listens to.
    takeTheOneInstance: () => app.requestSingleInstanceLock(),
    onLaterStart(listener) {
      const handle = () => listener();
      // macOS does not start a program twice, but activates the running one.
      const handleActivate = (_event: Event, hasVisibleWindows: boolean) => {
        if (!hasVisibleWindows) listener();
      };
      return subscribed((call) => {
        app[call]('second-instance', handle);
        app[call]('activate', handleActivate);
      });
    },
    // Unlike `quit`, this closes the windows without asking and skips `before-quit` and
    // `will-quit`, so the listeners of `onQuitAsked` and `onLastMoment` do not run.
    endNow: () => app.exit(),
    whenReady: () => app.whenReady(),

    // Meant to be called once. Each call adds another download listener, and the permission
    // handlers of a later call replace the earlier ones, so only the last scheme would keep its
    // permissions.
    serveScheme(scheme, handler) {
      placeDownloads();
      protocol.handle(scheme, handler);
      const isAllowed = (address: string, permission: string) =>
        address.startsWith(`${scheme}:`) && OWN_PERMISSIONS.has(permission);
      // Electron asks the check handler when a page only looks up a permission, and the request
      // handler when a page asks for one. Without handlers, Electron grants by default, so both
      // are needed.
      session.defaultSession.setPermissionCheckHandler((_contents, permission, origin) =>
        isAllowed(origin, permission),
      );
      session.defaultSession.setPermissionRequestHandler((_contents, permission, answer, { requestingUrl }) =>
        answer(isAllowed(requestingUrl, permission)),
      );
    },
    // `pathToFileURL` escapes characters such as `#` and `?`, which would otherwise end the path
    // too early.
    readAsResponse: (filePath) => net.fetch(pathToFileURL(besideTheArchive(filePath)).href),
    // Only the cache and the cookies of the default session go. Other storage, such as IndexedDB,
    // stays.
    async forgetTheWeb() {
      await session.defaultSession.clearCache();
      await session.defaultSession.clearStorageData({ storages: ['cookies'] });
    },
    onDownloadFailed: downloadFailed.on,

    quit: () => app.quit(),
    // The listener has to call the function it gets before it returns. Electron decides right
    // after the handlers have run, so a call after an `await` comes too late to stop the quitting.
    onQuitAsked(listener) {
      const handle = (event: Event) => listener(() => event.preventDefault());
      return subscribed((call) => app[call]('before-quit', handle));
    },
    // `will-quit` comes when the windows are already closed. If the listener prevents it, the
    // program lives on without windows until something ends it.
    onLastMoment(listener) {
      const handle = (event: Event) => listener(() => event.preventDefault());
      return subscribed((call) => app[call]('will-quit', handle));
    },
    onEnded(listener) {
      const handle = (_event: Event, exitCode: number) => listener(exitCode);
      return subscribed((call) => app[call]('quit', handle));
    },
    // While a listener is subscribed, Electron no longer quits by itself after the last window has
    // closed, so the listener decides what happens.
    onAllWindowsClosed(listener) {
      // On macOS, the updater closes the windows and ends the program by itself. If the program quit before that is
      // done, the new build would not be opened.
      let isUpdating = false;
      if (isMac) autoUpdater.on('before-quit-for-update', () => void (isUpdating = true));
      const handle = () => {
        if (!isUpdating) listener();
        // The flag covers one closing only. If the program is still running afterwards, the next
        // time all windows are closed reaches the listener again.
        isUpdating = false;
      };
      return subscribed((call) => app[call]('window-all-closed', handle));
    },

    // Electron's `net.fetch` takes a string or a `Request`, so a `URL` is passed on as its text.
    fetch: (input, init) => net.fetch(input instanceof URL ? input.href : input, init),
    openOutside: (address) => shell.openExternal(address),
    setTheme(mode) {
      nativeTheme.themeSource = mode;
    },
    // The caller gets a plain object, and `imageOf` later finds the image by the identity of that
    // object. A copy of the picture would have lost its image. A file that cannot be read gives an
    // empty image and no error, so `isEmpty` is the way to notice it.
    pictureOf(source) {
      const image = source.startsWith('data:')
        ? nativeImage.createFromDataURL(source)
        : nativeImage.createFromPath(source);
      const picture = { isEmpty: image.isEmpty() };
      images.set(picture, image);
      return picture;
    },
    writeToClipboard: (text) => void clipboard.writeText(text),
    setBadgeCount: (count) => void app.setBadgeCount(count),
    mac: isMac ? createMacProgram() : undefined,
  };
}

const images = new WeakMap<ShellPicture, NativeImage>();

/**
 * An object that did not come from `pictureOf` gives an empty image.
 */
function imageOf(picture: ShellPicture): NativeImage {
  return images.get(picture) ?? nativeImage.createEmpty();
}

function createMacProgram(): MacProgram {
  return {
    setDockBadge: (text) => app.dock?.setBadge(text),
    setDockIcon: (picture) => app.dock?.setIcon(imageOf(picture)),
    // Without `steal`, macOS may leave another active program in front.
    becomeActive: () => app.focus({ steal: true }),
    isInApplicationsFolder: () => app.isInApplicationsFolder(),
    // If the move succeeds, Electron quits the program and starts the moved copy, so nothing
    // important should be left for after this call.
    moveToApplicationsFolder: () => app.moveToApplicationsFolder(),
    onUpdateHeld(listener) {
      const handle = () => listener();
      return subscribed((call) => autoUpdater[call]('update-downloaded', handle));
    },
  };
}

// ---------------------------------------------------------------------------- SECRETS

function createSecrets(): ShellSecrets {
  return {
    // Without a secret store, Linux would encrypt with a publicly known key.
    available: async () =>
      (await safeStorage.isAsyncEncryptionAvailable()) &&
      (process.platform !== 'linux' || safeStorage.getSelectedStorageBackend() !== 'basic_text'),
    seal: (text) => safeStorage.encryptStringAsync(text),
    unseal: async (bytes) => (await safeStorage.decryptStringAsync(Buffer.from(bytes))).result,
  };
}

// ---------------------------------------------------------------------------- BRIDGE

function createBridge(): ShellBridge {
  const senderOf = ({ sender, senderFrame }: IpcMainEvent | IpcMainInvokeEvent): BridgeSender => ({
    page: pageOf(sender),
    // A frame that no longer exists has no address, so it is not trusted.
    frameAddress: senderFrame?.url ?? '',
  });
  // A channel can have one `answer` only, since `ipcMain.handle` throws on a second one. `listen`
  // takes several listeners per channel and sends nothing back.
  return {
    answer: (channel, work) =>
      ipcMain.handle(channel, (event, value: unknown) => {
        // The sender is read before the work starts. `senderFrame` can turn null once the frame
        // has navigated, so an address read after an `await` might be missing.
        const sender = senderOf(event);
        return bridgeAnswerOf(() => work(value, sender));
      }),
    listen(channel, listener) {
      const handle = (event: IpcMainEvent, value: unknown) => listener(value, senderOf(event));
      return subscribed((call) => ipcMain[call](channel, handle));
    },
  };
}

// ---------------------------------------------------------------------------- WINDOWS

const shellWindows = new WeakMap<BrowserWindow, ShellWindow>();
/**
 * The way back from a wrapper to its window, for dialogs and menus that need a real parent.
 * `windowOf` fills it together with `shellWindows`.
 */
const browserWindowOf = new WeakMap<ShellWindow, BrowserWindow>();

function createWindows(bridgeScripts: string): ShellWindows {
  // Windows and views share these settings. In the sandbox, a preload script cannot require local
  // files, so each bridge script has to be bundled into a single file. `fullSpeedWhileHidden`
  // lifts the slowing of timers that Chromium applies to hidden pages.
  const webPreferencesOf = ({ bridgeScript, fullSpeedWhileHidden }: PageSettings): WebPreferences => ({
    contextIsolation: true,
    sandbox: true,
    nodeIntegration: false,
    webSecurity: true,
    preload: join(bridgeScripts, `${bridgeScript}.cjs`),
    backgroundThrottling: !fullSpeedWhileHidden,
  });
  return {
    make: (options) => {
      const window = new BrowserWindow(browserOptionsOf(options, webPreferencesOf(options.page)));
      if (isMac && options.unlisted) window.excludedFromShownWindowsMenu = true;
      // Electron emits `browser-window-created` while the constructor runs, so an `onMade`
      // listener may have caused the wrapper to be made already. `windowOf` then returns that same
      // one.
      return windowOf(window);
    },
    // The view is in no window until `lay` adds it to one.
    makeView: (_window, settings) =>
      createView(new WebContentsView({ webPreferences: webPreferencesOf(settings) })),
    onMade(listener) {
      const handle = (_event: Event, window: BrowserWindow) => listener(windowOf(window));
      return subscribed((call) => app[call]('browser-window-created', handle));
    },
  };
}

/**
 * `frame` has two effects: 'none' removes the frame altogether, while 'buttons-inside' keeps it
 * and only hides the title bar.
 */
function browserOptionsOf(
  {
    title,
    icon,
    bounds,
    leastSize,
    frame,
    buttonsPosition,
    unlisted,
    onTop,
    fixedSize,
    clear,
  }: WindowOptions,
  webPreferences: WebPreferences,
): Electron.BrowserWindowConstructorOptions {
  // `bounds` must follow the default size to win over it: bounds of 900 by 600 replace 1280 by
  // 800, and missing bounds leave the default. The window starts hidden, so the caller has to show
  // it, for example after `onReadyToShow`, when there is something to see.
  return {
    show: false,
    title,
    width: 1280,
    height: 800,
    ...bounds,
    minWidth: leastSize?.width,
    minHeight: leastSize?.height,
    frame: frame !== 'none',
    titleBarStyle: frame === 'buttons-inside' ? 'hidden' : 'default',
    trafficLightPosition: buttonsPosition,
    skipTaskbar: unlisted,
    alwaysOnTop: onTop,
    resizable: !fixedSize,
    transparent: clear,
    webPreferences,
    ...(icon ? { icon: imageOf(icon) } : {}),
  };
}

/**
 * A browser window keeps one wrapper for its whole life, so wrappers can be compared and used as
 * keys.
 */
function windowOf(window: BrowserWindow): ShellWindow {
  const known = shellWindows.get(window);
  if (known) return known;
  const made: ShellWindow = {
    page: pageOf(window.webContents),
    // Electron throws when other methods of a destroyed window are called, and the methods below
    // do not check for that.
    isDestroyed: () => window.isDestroyed(),

    show: () => window.show(),
    showWithoutFocus: () => window.showInactive(),
    hide: () => window.hide(),
    isVisible: () => window.isVisible(),
    focus: () => window.focus(),
    blur: () => window.blur(),

    maximize: () => window.maximize(),
    isMaximized: () => window.isMaximized(),
    minimize: () => window.minimize(),
    isMinimized: () => window.isMinimized(),
    // Undoes one step at a time. A maximized window that was then minimized first comes back
    // maximized, and only a second call gives it its normal size.
    restore: () => (window.isMinimized() ? window.restore() : window.unmaximize()),
    setFullScreen: (on) => window.setFullScreen(on),
    isFullScreen: () => window.isFullScreen(),

    // The bounds to which the window returns, even while it is maximized, minimized or in full
    // screen.
    restoredBounds: () => window.getNormalBounds(),
    // These bounds leave out the frame, but `setBounds` includes it. Passing them on to it would
    // shrink a framed window.
    contentBounds: () => window.getContentBounds(),
    setBounds: (bounds) => window.setBounds(bounds),

    close: () => window.close(),
    // Skips the `close` event and the page's unload handlers, so nothing can keep the window open.
    // `closed` still comes.
    destroy: () => window.destroy(),

    // Laying a view that is already in the window moves it to the top.
    lay: (view) => window.contentView.addChildView(electronViewOf(view)),
    // This only detaches the view. Its page runs on until the page itself is closed.
    takeOff: (view) => window.contentView.removeChildView(electronViewOf(view)),

    // A null picture is passed through and removes the overlay. Only Windows has such overlays.
    setOverlay: (picture, words) => window.setOverlayIcon(picture && imageOf(picture), words),
    setButtonsPosition: (position) => window.setWindowButtonPosition(position),
    setContentProtection: (on) => window.setContentProtection(on),
    // The id has the same form as those of `captureSources`, so it can be given to `captureNext`.
    captureId: () => window.getMediaSourceId(),

    onReadyToShow: (listener) => subscribed((call) => window[call]('ready-to-show', listener)),
    onFocused: (listener) => subscribed((call) => window[call]('focus', listener)),
    onResized: (listener) => subscribed((call) => window[call]('resize', listener)),
    onMaximized: (listener) => subscribed((call) => window[call]('maximize', listener)),
    // Comes when the window stops being maximized, not when it returns from being minimized.
    onRestored: (listener) => subscribed((call) => window[call]('unmaximize', listener)),
    onFullScreenChanged(listener) {
      const entered = () => listener(true);
      const left = () => listener(false);
      return subscribed((call) => {
        window[call]('enter-full-screen', entered);
        window[call]('leave-full-screen', left);
      });
    },
    // If the listener prevents the event, the window keeps its title instead of taking the page's.
    onPageTitle(listener) {
      const handle = (event: Event, title: string) => listener(title, () => event.preventDefault());
      return subscribed((call) => window[call]('page-title-updated', handle));
    },
    onClosed: (listener) => subscribed((call) => window[call]('closed', listener)),
  };
  shellWindows.set(window, made);
  browserWindowOf.set(made, window);
  return made;
}

// ---------------------------------------------------------------------------- PAGES AND VIEWS

const pages = new WeakMap<WebContents, ShellPage>();
const electronViews = new WeakMap<ShellView, WebContentsView>();
/**
 * Holds the names from `download` until `will-download` takes them. There is one name per address,
 * so a second request for the same address replaces a name that is still waiting.
 */
const downloadNames = new Map<string, string>();
/**
 * The source for a page's next screen capture, used up by one request.
 */
const nextCaptures = new WeakMap<WebContents, string>();

function pageOf(contents: WebContents): ShellPage {
  const known = pages.get(contents);
  if (known) return known;
  // Electron keeps a single window-open handler per page, so this set passes its calls on to
  // several listeners. For the same reason there must be one wrapper per page: a second one would
  // replace the handler and cut off the listeners of the first.
  const newWindowListeners = new Set<(address: string) => void>();
  contents.setWindowOpenHandler(({ url }) => {
    for (const listener of newWindowListeners) listener(url);
    // Electron wants the answer at once, and it is the same for every address. A new window or tab
    // comes about only if a listener makes one.
    return { action: 'deny' };
  });
  const page: ShellPage = {
    isDestroyed: () => contents.isDestroyed(),
    load: (address) => contents.loadURL(address),
    send(channel, value) {
      // A message may come due after the page is gone, and sending to destroyed contents throws.
      if (!contents.isDestroyed()) contents.send(channel, value);
    },
    focus: () => contents.focus(),
    close() {
      // Called without options, Electron's `close` does not ask the page's `beforeunload` handler.
      if (!contents.isDestroyed()) contents.close();
    },
    toggleDeveloperTools: () => contents.toggleDevTools(),

    // Level and factor describe the same zoom: the factor is 1.2 to the power of the level, so
    // level 0 is 1 and level 2 is 1.44.
    zoomLevel: () => contents.getZoomLevel(),
    setZoomLevel: (level) => contents.setZoomLevel(level),
    zoomFactor: () => contents.getZoomFactor(),

    // In spite of its name, `findNext: true` begins a new search. The first request for a text
    // needs `fresh`, and the requests that step through its matches must not have it.
    find: (text, { forward, fresh }) => void contents.findInPage(text, { forward, findNext: fresh }),
    stopFind: () => contents.stopFindInPage('clearSelection'),
    // One request can bring several results, and the number of matches may still change until
    // `final` is true.
    onFindResult(listener) {
      const handle = (_event: Event, { finalUpdate, activeMatchOrdinal, matches }: Result) =>
        listener({ final: finalUpdate, active: activeMatchOrdinal, matches });
      return subscribed((call) => contents[call]('found-in-page', handle));
    },

    download(address, name) {
      // The name must be stored before the download starts. `URL` brings the address into the
      // normal form that Electron reports, for example with a slash after a bare host, or the
      // lookup would miss it. An invalid address throws here, before anything is stored.
      downloadNames.set(new URL(address).href, name);
      contents.downloadURL(address);
    },
    // Await this before the page asks for the capture, so that the handler, the source and the
    // simulated click are all in place.
    async captureNext(sourceId) {
      answerCaptureRequests();
      nextCaptures.set(contents, sourceId);
      // A page may only capture the screen after it was clicked, and nobody clicks a hidden page. This simulates it.
      await contents.executeJavaScript('0', true);
    },

    // The event comes before the page sees the key. Preventing it keeps the key from the page and
    // from the menu shortcuts.
    onKey(listener) {
      const handle = (event: Event, { type, key, alt, control, meta, shift }: Input) => {
        if (type !== 'keyDown') return;
        listener({ key, alt, control, meta, shift }, () => event.preventDefault());
      };
      return subscribed((call) => contents[call]('before-input-event', handle));
    },
    // `will-navigate` comes when the page itself wants to leave, for example through a link. A
    // call of `load` does not cause it.
    onLeaving(listener) {
      const handle = (event: Event<WebContentsWillNavigateEventParams>) =>
        listener(event.url, () => event.preventDefault());
      return subscribed((call) => contents[call]('will-navigate', handle));
    },
    onNewWindowAsked(listener) {
      // A new function for each call, so that a listener added twice is called twice, and each
      // returned function removes only its own entry.
      const handle = (address: string) => listener(address);
      newWindowListeners.add(handle);
      return () => void newWindowListeners.delete(handle);
    },
    answerUnloadObjections(leaves) {
      // A page has one answer at a time. If an older handler stayed, it could still let the page
      // be left against the newer answer.
      contents.removeAllListeners('will-prevent-unload');
      contents.on('will-prevent-unload', (event) => {
        // Preventing this event means that the page is left in spite of its objection.
        if (leaves()) event.preventDefault();
      });
    },

    onNavigationStarted(listener) {
      const handle = ({ isMainFrame, isSameDocument }: Event<WebContentsDidStartNavigationEventParams>) => {
        // Embedded frames cause this event too, but their navigations do not change the page.
        if (isMainFrame) listener({ sameDocument: isSameDocument });
      };
      return subscribed((call) => contents[call]('did-start-navigation', handle));
    },
    onMovedInside(listener) {
      const handle = (_event: Event, _address: string, isMainFrame: boolean) => {
        if (isMainFrame) listener();
      };
      return subscribed((call) => contents[call]('did-navigate-in-page', handle));
    },
    // `did-navigate` does not come for moves within a document, such as a changed fragment. Those
    // reach `onMovedInside`.
    onNewDocument(listener) {
      const handle = () => listener();
      return subscribed((call) => contents[call]('did-navigate', handle));
    },
    onLoaded: (listener) => subscribed((call) => contents[call]('did-finish-load', listener)),
    // Also comes after a failed or stopped load, unlike `onLoaded`.
    onLoadingStopped: (listener) => subscribed((call) => contents[call]('did-stop-loading', listener)),
    onProcessGone(listener) {
      const handle = () => listener();
      return subscribed((call) => contents[call]('render-process-gone', handle));
    },
    onDestroyed: (listener) => subscribed((call) => contents[call]('destroyed', listener)),
  };
  pages.set(contents, page);
  return page;
}

const downloadFailed = createListeners<[name: string]>();

/**
 * Files that a page has created are saved in the download folder without asking. Otherwise, a person who saves thirty
 * pictures at once would be asked thirty times.
 */
function placeDownloads(): void {
  session.defaultSession.on('will-download', (_event, item) => {
    // After redirects, `getURL` gives the last address, but `download` stored the first one, which
    // begins the chain.
    const address = item.getURLChain()[0] ?? item.getURL();
    // `path` is false for other addresses and null if the folder cannot be used. Both lead to the
    // branch where Electron asks. `basename` keeps a suggested name from pointing into another
    // folder.
    const path = address.startsWith('blob:') && placeInDownloads(basename(item.getFilename()));
    let isBroken = false;
    // Electron would otherwise wait until somebody resumes the download.
    item.on('updated', (_updated, state) => {
      if (state !== 'interrupted') return;
      // After `cancel`, the final state is 'cancelled', just as when a person cancels. Only this
      // flag tells the two apart, so that a person's own cancelling is not reported as a failure.
      isBroken = true;
      item.cancel();
    });
    item.once('done', (_done, state) => {
      // Only a file placed here without asking is cleaned up. Nobody waits for the removal, so its
      // failure is ignored.
      if (path && state !== 'completed') removeWhenFree(path).catch(() => {});
      // The save path is empty as long as no place has been chosen, and the file name stands in
      // for it.
      if (isBroken || state === 'interrupted')
        downloadFailed.tell(basename(item.getSavePath() || item.getFilename()));
    });
    if (path) {
      // This must happen before the handler returns, or Electron shows its save dialog.
      item.setSavePath(path);
      return;
    }
    // The name is taken out on first use, so that a later download of the same address does not
    // inherit it. It is only a suggestion in the save dialog.
    const name = downloadNames.get(address);
    downloadNames.delete(address);
    if (name) item.setSaveDialogOptions({ defaultPath: join(app.getPath('downloads'), name) });
  });
}

/**
 * Returns null if nothing can be written there, for example because the person has denied it on macOS. Electron then
 * asks where to save the file.
 */
function placeInDownloads(fileName: string): string | null {
  try {
    return freePathIn(app.getPath('downloads'), fileName);
  } catch {
    return null;
  }
}

let areCapturesAnswered = false;

/**
 * Installs the handler on the first `captureNext` and only once, since it serves all pages of the
 * default session.
 */
function answerCaptureRequests(): void {
  if (areCapturesAnswered) return;
  areCapturesAnswered = true;
  session.defaultSession.setDisplayMediaRequestHandler(({ frame }, answer) => {
    const contents = frame && webContents.fromFrame(frame);
    const id = contents && nextCaptures.get(contents);
    // The entry goes before the answer, so one `captureNext` permits one capture. A second request
    // finds no id and is refused with null, as is one whose frame is already gone.
    if (contents) nextCaptures.delete(contents);
    answer(id ? { video: { id, name: '' } } : null);
  });
}

function createView(electronView: WebContentsView): ShellView {
  const view: ShellView = {
    page: pageOf(electronView.webContents),
    setBounds: (bounds) => electronView.setBounds(bounds),
    // The alpha part is zero, so whatever lies under the view shows wherever the page draws
    // nothing.
    clearBackground: () => electronView.setBackgroundColor('#00000000'),
  };
  electronViews.set(view, electronView);
  return view;
}

function electronViewOf(view: ShellView): WebContentsView {
  // The `!` relies on the view coming from `createView`, the only place that fills the map.
  return electronViews.get(view)!;
}

// ---------------------------------------------------------------------------- MENUS

const electronMenus = new WeakMap<ShellMenu, Menu>();

function createMenus(): ShellMenus {
  return {
    build(template) {
      const menu = Menu.buildFromTemplate(template.map(electronItemOf));
      const built: ShellMenu = {
        popUp: (window, { x, y, onClosed }) =>
          menu.popup({ window: browserWindowOf.get(window), x, y, callback: onClosed }),
        close: () => menu.closePopup(),
      };
      electronMenus.set(built, menu);
      return built;
    },
    // Null removes the application menu, and so does a menu that `build` did not make.
    setApplicationMenu: (menu) => Menu.setApplicationMenu((menu && electronMenus.get(menu)) ?? null),
  };
}

/**
 * Electron ignores the `click` of an item that has a role. So an item with `inPage` gets no role, and its `click`
 * does what the role would do. Only macOS has such items.
 */
function electronItemOf(item: MenuItem): Electron.MenuItemConstructorOptions {
  // Submenus take the same way, so `inPage` works at any depth.
  if ('submenu' in item) return { ...item, submenu: item.submenu.map(electronItemOf) };
  if (!('role' in item) || !item.inPage) return item;
  const { role, inPage, ...shown } = item;
  return {
    ...shown,
    click() {
      // With the role `undo`, focus in the window's page calls `inPage`. Otherwise, for example in
      // the developer tools, macOS gets the action `undo:` for whatever has the focus. Only the
      // window's own page is asked, so focus in a laid view counts as elsewhere.
      if (BrowserWindow.getFocusedWindow()?.webContents.isFocused()) inPage();
      else Menu.sendActionToFirstResponder(`${role}:`);
    },
  };
}

// ---------------------------------------------------------------------------- BOXES

function createBoxes(): ShellBoxes {
  return {
    // The answer is the index of the chosen button. Without a window, the box stands on its own.
    async message(window, options) {
      const over = window && browserWindowOf.get(window);
      const { response } = await (over
        ? dialog.showMessageBox(over, options)
        : dialog.showMessageBox(options));
      return response;
    },
    // Blocks the main process until the person answers. This suits callers that need the answer at
    // once, such as `leaves` in `answerUnloadObjections`. The window must come from `windowOf`.
    messageInPlace: (window, options) => dialog.showMessageBoxSync(browserWindowOf.get(window)!, options),
    async pickFolder(window, { startAt } = {}) {
      const over = window && browserWindowOf.get(window);
      const options: Electron.OpenDialogOptions = {
        properties: ['openDirectory', 'createDirectory'],
        ...(startAt ? { defaultPath: startAt } : {}),
      };
      const { filePaths } = await (over
        ? dialog.showOpenDialog(over, options)
        : dialog.showOpenDialog(options));
      // A cancelled dialog gives an empty list, and so null.
      return filePaths[0] ?? null;
    },
  };
}

// ---------------------------------------------------------------------------- SCREENS

function createScreens(): ShellScreens {
  const displayOf = ({ id, size, workArea }: ElectronDisplay): Display => ({ id, size, workArea });
  return {
    pointer: () => screen.getCursorScreenPoint(),
    displays: () => screen.getAllDisplays().map(displayOf),
    primaryDisplay: () => displayOf(screen.getPrimaryDisplay()),
    // The inner call means the function above, not this method.
    displayOf: (bounds) => displayOf(screen.getDisplayMatching(bounds)),
    async captureSources(types) {
      // With a size of zero, Electron skips the thumbnails, which would take time to make.
      const sources = await desktopCapturer.getSources({
        types: [...types],
        thumbnailSize: { width: 0, height: 0 },
      });
      // `display_id` is a text, while the `id` of a display is a number, so convert one before
      // comparing them. It is empty if the system does not tell the display.
      return sources.map(({ id, name, display_id: displayId }) => ({ id, name, displayId }));
    },
    // Electron offers this query only on macOS and Windows, so Linux counts as granted.
    permission: () =>
      process.platform === 'linux' ? 'granted' : systemPreferences.getMediaAccessStatus('screen'),
  };
}
