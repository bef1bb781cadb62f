/*
 * Simulates the desktop in memory, so that the main process can run in tests without a real
 * screen. The program registers its listeners and handlers through the `DesktopShell` side, and
 * the test fires them through the extra methods of the hand types. What the program asks of the
 * desktop is kept in arrays or as state that the test reads afterwards. All of it lives in the
 * closure of one `createHandShell` call, so two shells share nothing. Listeners run synchronously
 * inside the triggering call, and button presses must be queued before the dialog that uses them
 * opens.
 */
import type {
  Bounds,
  BridgeSender,
  DesktopShell,
  FindResult,
  MenuItem,
  MessageBoxOptions,
  Off,
  PageKey,
  PageSettings,
  Prevent,
  ShellMenu,
  ShellPage,
  ShellPicture,
  ShellView,
  ShellWindow,
  WindowOptions,
} from '../desktop-shell/desktop-shell';

/** A simulated desktop for tests. The test triggers everything that would happen on a real screen. */
export interface HandShell extends DesktopShell {
  /** The windows that are open. */
  readonly openWindows: HandWindow[];
  /**
   * The addresses in the order of the requests. Nothing is really opened.
   */
  readonly openedOutside: string[];
  /** The indexes of the buttons that the person will press in the next dialogs, in order. */
  readonly presses: number[];
  /**
   * Also holds a box that nobody answered, because it is recorded before the press is looked up.
   */
  readonly askedBoxes: MessageBoxOptions[];
  /**
   * A log of short texts in call order, such as "theme dark" or "quit". Tests compare them
   * literally, so changing a text changes what they see.
   */
  readonly calls: string[];
  /**
   * Null until the program sets a menu, and again after it sets null.
   */
  readonly applicationMenu: { template: readonly MenuItem[] | null };
  /** Sends a request to a channel, as a page does. */
  ask(page: ShellPage, channel: string, value?: unknown, frameAddress?: string): Promise<unknown>;
  /** Sends a one-way message as a page does. */
  tell(page: ShellPage, channel: string, value?: unknown): void;
  /**
   * Simulates that the program is started again while this one runs. It does not depend on
   * `isLaterStart`, which makes this start the later one.
   */
  laterStart(): void;
  downloadFailed(name: string): void;
  /**
   * Requests an address from the handler that the program registered. Before that, the answer is a
   * 404.
   */
  serve(address: string): Promise<Response>;
  /**
   * Read anew at each use, so a test can change `workArea` while windows are open.
   */
  readonly displays: { workArea: Bounds };
  /** Where the pointer is on the screen. */
  readonly pointerAt: { x: number; y: number };
  /** The menu that is open now. */
  readonly popped: { menu: PoppedMenu | undefined };
  /**
   * Every view ever made, in order. Closing or taking off a view does not remove it here.
   */
  readonly views: HandView[];
}

export interface PoppedMenu {
  readonly template: readonly MenuItem[];
  readonly x: number;
  readonly y: number;
  /** Simulates that the person closes the menu or chooses an item. */
  close(label?: string): void;
}

export interface HandView extends ShellView {
  readonly page: HandPage;
  bounds: Bounds | undefined;
}

export interface HandWindow extends ShellWindow {
  readonly page: HandPage;
  readonly options: WindowOptions;
  /**
   * The history of `setOverlay` calls; the last entry is the current overlay.
   */
  readonly overlays: { picture: ShellPicture | null; words: string }[];
  /**
   * The views that lie on the window now, in the order in which they were laid.
   */
  readonly laid: ShellView[];
  readonly buttonsPosition: { x: number; y: number } | undefined;
  /**
   * A window does not become ready by itself, not even after its page loads. The test has to call
   * this.
   */
  readyToShow(): void;
  /** Simulates that the person gives it the focus. */
  pressed(): void;
  /**
   * Changes the bounds and tells the listeners, whereas `setBounds` changes them silently.
   */
  resizedTo(bounds: Bounds): void;
  fullScreenTo(on: boolean): void;
  /** Simulates that the page sets a title. Returns whether the window accepted it. */
  titled(title: string): boolean;
}

export interface HandPage extends ShellPage {
  /**
   * The messages from the program to this page, oldest first.
   */
  readonly sent: { channel: string; value: unknown }[];
  readonly finds: { text: string; forward: boolean; fresh: boolean }[];
  readonly downloads: { address: string; name: string }[];
  address: string;
  /** Whether the page has unsaved changes, and so objects to being closed. */
  unsaved: boolean;
  /**
   * At most one page of the shell has the focus, and only `focus` of a page moves it. Focusing a
   * window tells its listeners but leaves this alone.
   */
  readonly hasFocus: boolean;
  /** Simulates a key press. Returns whether the page got the key. */
  key(key: Partial<PageKey>): boolean;
  /** Simulates that the person follows a link. Returns whether the page opened it. */
  follow(address: string): boolean;
  /**
   * Only tells the program that the page asked. Whether anything opens is up to its listeners.
   */
  wantWindow(address: string): void;
  loaded(): void;
  /**
   * Tells the listeners only; `address` stays as it is. The same holds for `movedInside` and
   * `newDocument`.
   */
  navigationStarted(navigation: { sameDocument: boolean }): void;
  movedInside(): void;
  newDocument(): void;
  found(result: FindResult): void;
  /** Simulates a crash of the page's process. */
  crash(): void;
}

export interface HandShellOptions {
  /**
   * "darwin" also gives the program its `mac` part, which is undefined on other platforms.
   */
  platform?: string;
  packaged?: boolean;
  userDataFolder?: string;
  /** Whether the program is already running for this user. */
  isLaterStart?: boolean;
  /**
   * False makes `secrets.available` answer false. `seal` and `unseal` work in either case.
   */
  sealing?: boolean;
}

/**
 * Creates a desktop without windows. By default it is a packaged program on Linux and the first
 * start for this user.
 */
export function createHandShell(options: HandShellOptions = {}): HandShell {
  const { platform = 'linux', packaged = true, userDataFolder = '/data', isLaterStart = false } = options;
  const { sealing = true } = options;
  const calls: string[] = [];
  const openWindows: HandWindow[] = [];
  const openedOutside: string[] = [];
  const presses: number[] = [];
  const askedBoxes: MessageBoxOptions[] = [];
  // Holds one handler for each channel; a later registration replaces the earlier one.
  const answers = new Map<string, (value: unknown, sender: BridgeSender) => unknown>();
  const told = emitter<string, [value: unknown, sender: BridgeSender]>();
  // Only counts up, so a capture id is not used again after its window has closed.
  let windowsMade = 0;
  const laterStarts = emitter();
  const allClosed = emitter();
  const quitAsked = emitter<Prevent>();
  const lastMoment = emitter<Prevent>();
  const ended = emitter<number>();
  const windowMade = emitter<ShellWindow>();
  const downloadFailed = emitter<string>();
  // Shared by all pages of the shell: a zoom level set on one page applies to the others, and
  // focusing one page takes the focus from another.
  const shared = { zoomLevel: 0, focused: undefined as HandPage | undefined };
  const displays = { workArea: { x: 0, y: 0, width: 1920, height: 1040 } };
  const applicationMenu: { template: readonly MenuItem[] | null } = { template: null };
  const pointerAt = { x: 0, y: 0 };
  const popped: { menu: PoppedMenu | undefined } = { menu: undefined };
  const views: HandView[] = [];
  // Keeps the template of each built menu, because a `ShellMenu` does not reveal it and
  // `setApplicationMenu` only gets the menu.
  const templates = new WeakMap<ShellMenu, readonly MenuItem[]>();
  let handler: (request: Request) => Response | Promise<Response> = () => new Response(null, { status: 404 });
  const picture = (source: string): ShellPicture => ({ isEmpty: source === '' });

  // Takes the next queued press. With none left it throws, so an unexpected dialog fails the test
  // instead of leaving it waiting.
  const press = (asked: MessageBoxOptions) => {
    askedBoxes.push(asked);
    const button = presses.shift();
    if (button === undefined) throw new Error(`Nobody answers "${asked.message}".`);
    return button;
  };

  // Runs an event that listeners may prevent, and returns whether it goes on. One call of
  // `prevent` is enough, and the remaining listeners still run. It only counts while `tell` runs,
  // because the result is returned right after.
  const stoppable = (tell: (prevent: Prevent) => void) => {
    let goesOn = true;
    tell(() => (goesOn = false));
    return goesOn;
  };

  // Makes a page for a window or a view. `leave` runs after the page has closed: a window passes
  // its own closing, a view passes nothing to do.
  function makePage(leave: () => void): HandPage {
    const keys = emitter<PageKey, Prevent>();
    const leaving = emitter<string, Prevent>();
    const windowAsked = emitter<string>();
    const loaded = emitter();
    const loadingStopped = emitter();
    const navigationStarted = emitter<{ sameDocument: boolean }>();
    const movedInside = emitter();
    const newDocument = emitter();
    const findResults = emitter<FindResult>();
    const processGone = emitter();
    const destroyed = emitter();
    let isDestroyed = false;
    // `leaves` is not part of `HandPage`, so tests do not see it. The window's `close` reads it
    // through a cast.
    const page: HandPage & { leaves(): boolean } = {
      sent: [],
      finds: [],
      downloads: [],
      address: '',
      unsaved: false,
      get hasFocus() {
        return shared.focused === page;
      },
      // Until the program sets its own answer, a page with unsaved changes keeps its window open.
      leaves: () => false,
      isDestroyed: () => isDestroyed,
      // Only sets the address. The test calls `loaded` when the page should count as loaded.
      load(address) {
        page.address = address;
        return Promise.resolve();
      },
      send: (channel, value) => void page.sent.push({ channel, value }),
      focus: () => void (shared.focused = page),
      close() {
        if (isDestroyed) return;
        // Set before anyone is told. `leave` closes the window, which closes this page again, and
        // that second call must return at once.
        isDestroyed = true;
        destroyed.tell();
        leave();
      },
      toggleDeveloperTools: () => void calls.push('developer tools'),
      zoomLevel: () => shared.zoomLevel,
      setZoomLevel: (level) => void (shared.zoomLevel = level),
      // Each level multiplies the size by 1.2: level 0 gives 1, level 1 gives 1.2 and level 2
      // gives 1.44.
      zoomFactor: () => 1.2 ** shared.zoomLevel,
      find: (text, { forward, fresh }) => void page.finds.push({ text, forward, fresh }),
      stopFind: () => void calls.push('stop find'),
      onFindResult: findResults.on,
      download: (address, name) => void page.downloads.push({ address, name }),
      captureNext: async () => {},
      onKey: keys.on,
      onLeaving: leaving.on,
      onNewWindowAsked: windowAsked.on,
      answerUnloadObjections: (leaves) => void (page.leaves = leaves),
      onNavigationStarted: navigationStarted.on,
      onMovedInside: movedInside.on,
      onNewDocument: newDocument.on,
      onLoaded: loaded.on,
      onLoadingStopped: loadingStopped.on,
      onProcessGone: processGone.on,
      onDestroyed: destroyed.on,
      key(key) {
        // The test names only what matters: `{ key: 'f', control: true }` arrives with the other
        // modifiers false.
        const all = { key: '', alt: false, control: false, meta: false, shift: false };
        return stoppable((prevent) => keys.tell({ ...all, ...key }, prevent));
      },
      follow(address) {
        const goes = stoppable((prevent) => leaving.tell(address, prevent));
        // The address only changes if no listener prevented the navigation.
        if (goes) page.address = address;
        return goes;
      },
      wantWindow: windowAsked.tell,
      loaded() {
        // Inside this method, `loaded` is the emitter above and not the method itself. The page
        // counts as loaded before loading stops.
        loaded.tell();
        loadingStopped.tell();
      },
      navigationStarted: navigationStarted.tell,
      movedInside: movedInside.tell,
      newDocument: newDocument.tell,
      found: findResults.tell,
      crash() {
        // The address is cleared before the listeners run. The page is not destroyed, so the
        // program can load it again.
        page.address = '';
        processGone.tell();
      },
    };
    return page;
  }

  function makeWindow(made: WindowOptions): HandWindow {
    const ready = emitter();
    const focused = emitter();
    const resized = emitter();
    const maximized = emitter();
    const restored = emitter();
    const fullScreen = emitter<boolean>();
    const titled = emitter<string, Prevent>();
    const closed = emitter();
    // The position is 100, 100 unless the options give one. With bounds of `{ x: 5, y: 6, width:
    // 800, height: 600 }`, all four values come from the options.
    const place = { x: 100, y: 100, ...made.bounds } as Bounds;
    const state = { destroyed: false, visible: false, maximized: false, minimized: false, fullScreen: false };
    const captureId = `window:${++windowsMade}`;
    let bounds = place;

    // Closes the window once, whether the window or its page was closed first. `destroyed` is set
    // first, because closing the page calls this function again. The window leaves `openWindows`
    // before its `closed` listeners run, so they no longer find it there. The count is read after
    // them: if one opens a new window, `allClosed` is not told.
    const gone = () => {
      if (state.destroyed) return;
      state.destroyed = true;
      window.page.close();
      openWindows.splice(openWindows.indexOf(window), 1);
      closed.tell();
      if (openWindows.length === 0) allClosed.tell();
    };
    const page = makePage(() => gone());
    const window: HandWindow = {
      page,
      options: made,
      overlays: [],
      laid: [],
      buttonsPosition: made.buttonsPosition,
      isDestroyed: () => state.destroyed,
      show: () => void (state.visible = true),
      showWithoutFocus: () => void (state.visible = true),
      hide: () => void (state.visible = false),
      isVisible: () => state.visible,
      focus: () => focused.tell(),
      blur: () => {},
      maximize() {
        state.maximized = true;
        maximized.tell();
      },
      isMaximized: () => state.maximized,
      minimize: () => void (state.minimized = true),
      isMinimized: () => state.minimized,
      // Undoes one state at a time. A window that was maximized and then minimized first becomes
      // maximized again, without an event. Only a second call ends the maximized state and tells
      // `onRestored`.
      restore() {
        if (state.minimized) state.minimized = false;
        else if (state.maximized) {
          state.maximized = false;
          restored.tell();
        }
      },
      setFullScreen: (on) => window.fullScreenTo(on),
      isFullScreen: () => state.fullScreen,
      // Keeps the normal bounds while the window is maximized, whereas `contentBounds` then gives
      // the work area.
      restoredBounds: () => bounds,
      contentBounds: () => (state.maximized ? displays.workArea : bounds),
      setBounds: (set) => void (bounds = set),
      close() {
        const { leaves } = page as HandPage & { leaves(): boolean };
        // Without unsaved changes, the window closes at once. Otherwise the program's answer
        // decides, and it is only asked in that case. `destroy` skips the question.
        if (!page.unsaved || leaves()) gone();
      },
      destroy: gone,
      lay: (view) => void window.laid.push(view),
      takeOff: (view) => void window.laid.splice(window.laid.indexOf(view), 1),
      setOverlay: (shown, words) => void window.overlays.push({ picture: shown, words }),
      // The test's type declares the field readonly, so it is replaced through `Object.assign`.
      setButtonsPosition: (position) => void Object.assign(window, { buttonsPosition: position }),
      setContentProtection: () => {},
      captureId: () => captureId,
      onReadyToShow: ready.on,
      onFocused: focused.on,
      onResized: resized.on,
      onMaximized: maximized.on,
      onRestored: restored.on,
      onFullScreenChanged: fullScreen.on,
      onPageTitle: titled.on,
      onClosed: closed.on,
      readyToShow: ready.tell,
      pressed: focused.tell,
      resizedTo(set) {
        bounds = set;
        resized.tell();
      },
      fullScreenTo(on) {
        state.fullScreen = on;
        fullScreen.tell(on);
      },
      titled: (title) => stoppable((prevent) => titled.tell(title, prevent)),
    };
    // Comes before `windowMade`, so that its listeners already find the window among the open
    // ones.
    openWindows.push(window);
    windowMade.tell(window);
    return window;
  }

  const shell: HandShell = {
    openWindows,
    openedOutside,
    presses,
    askedBoxes,
    calls,
    applicationMenu,
    displays,
    pointerAt,
    popped,
    views,
    // Being async, it turns a missing handler or an error in it into a rejection. The handler
    // starts before this returns, so what it does before its first wait is visible at once.
    async ask(page, channel, value, frameAddress = 'app://velmora/ai-agent') {
      const work = answers.get(channel);
      if (!work) throw new Error(`Nobody answers ${channel}.`);
      return work(value, { page, frameAddress });
    },
    // Without a listener for the channel, the message is dropped silently, whereas `ask` rejects.
    tell: (page, channel, value) => told.tell(channel, [value, { page, frameAddress: 'app://velmora/' }]),
    laterStart: laterStarts.tell,
    downloadFailed: downloadFailed.tell,
    // The handler gets an object with only `url` and `method`, so it cannot read headers or a body
    // here.
    serve: async (address) => handler({ url: address, method: 'GET' } as Request),

    program: {
      platform,
      packaged,
      version: '0.1.25',
      shell: { name: 'Hand shell', version: '1' },
      browserEngine: { name: 'No engine', version: '1' },
      systemVersion: '1',
      executablePath: '/program/velmora',
      userDataFolder,
      declareScheme: (name) => void calls.push(`declare ${name}`),
      takeTheOneInstance: () => !isLaterStart,
      onLaterStart: laterStarts.on,
      endNow: () => void calls.push('end now'),
      whenReady: () => Promise.resolve(),
      // There is one handler for all schemes, and the last one registered is used.
      serveScheme: (_name, serve) => void (handler = serve),
      readAsResponse: () => Promise.resolve(new Response('<head></head>')),
      forgetTheWeb: () => Promise.resolve(void calls.push('forget the web')),
      onDownloadFailed: downloadFailed.on,
      // Goes through the steps of quitting, each of which can stop it: a listener of
      // `onQuitAsked`, a window that stays open, or a listener of `onLastMoment`. "ended" is only
      // logged after all of them, so a log with "quit" alone means that the program goes on
      // running.
      quit() {
        calls.push('quit');
        if (!stoppable((prevent) => quitAsked.tell(prevent))) return;
        // Iterates over a copy, because a closing window removes itself from `openWindows` and the
        // loop would skip the next one.
        for (const window of [...openWindows]) window.close();
        if (openWindows.length > 0 || !stoppable((prevent) => lastMoment.tell(prevent))) return;
        calls.push('ended');
        ended.tell(0);
      },
      onQuitAsked: quitAsked.on,
      onLastMoment: lastMoment.on,
      onEnded: ended.on,
      onAllWindowsClosed: allClosed.on,
      fetch,
      openOutside: (address) => Promise.resolve(void openedOutside.push(address)),
      setTheme: (mode) => void calls.push(`theme ${mode}`),
      pictureOf: picture,
      writeToClipboard: (text) => void calls.push(`copy ${text}`),
      setBadgeCount: (count) => void calls.push(`badge ${count}`),
      mac:
        platform === 'darwin'
          ? {
              setDockBadge: (text) => void calls.push(`dock badge "${text}"`),
              setDockIcon: () => void calls.push('dock icon'),
              becomeActive: () => void calls.push('become active'),
              isInApplicationsFolder: () => false,
              moveToApplicationsFolder: () => true,
              // Never calls the listener, and the function that it returns does nothing.
              onUpdateHeld: () => () => {},
            }
          : undefined,
    },
    secrets: {
      available: async () => sealing,
      // Changes each byte, so sealed text differs from the plain text. The same operation undoes
      // it: "A" is 0x41, becomes 0x1b, and 0x1b ^ 0x5a is 0x41 again.
      seal: async (text) => Buffer.from(text).map((byte) => byte ^ 0x5a),
      unseal: async (bytes) => Buffer.from(bytes.map((byte) => byte ^ 0x5a)).toString(),
    },
    bridge: {
      answer: (channel, work) => void answers.set(channel, work),
      // All channels share one emitter, so each listener is wrapped in a check of the channel
      // name. The returned function removes this one listener.
      listen: (channel, listener) => told.on((toldOn, message) => toldOn === channel && listener(...message)),
    },
    windows: {
      make: makeWindow,
      // The view belongs to no window until `lay` is called. `onMade` is not told, and closing the
      // view's page closes no window.
      makeView(_window: ShellWindow, _settings: PageSettings): ShellView {
        const view: HandView = {
          page: makePage(() => {}),
          bounds: undefined,
          setBounds: (bounds) => void (view.bounds = bounds),
          clearBackground: () => {},
        };
        views.push(view);
        return view;
      },
      onMade: windowMade.on,
    },
    menus: {
      build(template) {
        const menu: ShellMenu = {
          popUp(_window, { x, y, onClosed }) {
            popped.menu = {
              template,
              x,
              y,
              close(label) {
                // Cleared before the click, so that a menu opened by the item stays recorded.
                popped.menu = undefined;
                // Only looks at the top level of the template. Without a label, or with one that
                // matches no item, the menu just closes.
                const item = template.find((each) => 'click' in each && each.label === label);
                if (item && 'click' in item) item.click();
                // Comes after the click, so a request that waits for the menu settles when the
                // item has already been carried out.
                onClosed();
              },
            };
          },
          close: () => popped.menu?.close(),
        };
        templates.set(menu, template);
        return menu;
      },
      // Both null and a menu that this shell did not build give null.
      setApplicationMenu: (menu) => void (applicationMenu.template = (menu && templates.get(menu)) ?? null),
    },
    boxes: {
      // An unanswered box rejects here, but throws directly in `messageInPlace`, which returns the
      // button without a promise.
      message: async (_window, asked) => press(asked),
      messageInPlace: (_window, asked) => press(asked),
      pickFolder: () => Promise.resolve(null),
    },
    screens: {
      pointer: () => pointerAt,
      // There is a single display, whose size equals its work area. Every window is on it.
      displays: () => [{ id: 1, size: displays.workArea, workArea: displays.workArea }],
      primaryDisplay: () => ({ id: 1, size: displays.workArea, workArea: displays.workArea }),
      displayOf: () => ({ id: 1, size: displays.workArea, workArea: displays.workArea }),
      captureSources: () => Promise.resolve([]),
      permission: () => 'granted',
    },
  };
  return shell;
}

/**
 * A list of listeners with up to two arguments. `on` and `tell` do not use `this`, so they can be
 * handed out as plain functions, as the pages and windows above do.
 */
function emitter<First = void, Second = void>() {
  type Listener = (first: First, second: Second) => void;
  let listeners: Listener[] = [];
  return {
    on(listener: Listener): Off {
      // Makes a new array instead of changing the old one, as does removal. A running `tell` keeps
      // its own list: a listener added meanwhile first hears the next event, and one removed
      // meanwhile still hears this one.
      listeners = [...listeners, listener];
      return () => void (listeners = listeners.filter((each) => each !== listener));
    },
    tell(first: First, second: Second) {
      // Calls the listeners in the order of registration. An error in one reaches the caller and
      // skips the rest.
      for (const listener of listeners) listener(first, second);
    },
  };
}
