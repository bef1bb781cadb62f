/**
 * Everything that the main process asks of the desktop it runs on.
 *
 * No other part of the program calls the desktop application shell, so the main process runs the
 * same on the shell that people are given and on the stand-in for development and tests.
 *
 * Three habits hold throughout:
 * - an `on…` call answers the call that takes its listener off again;
 * - where an event can be stopped, its listener is handed `prevent`, to call before it returns;
 * - a window, a page or a view is always the same object, so it may be compared and be a key.
 */
export interface DesktopShell {
  readonly program: ShellProgram;
  readonly secrets: ShellSecrets;
  readonly bridge: ShellBridge;
  readonly windows: ShellWindows;
  readonly menus: ShellMenus;
  readonly boxes: ShellBoxes;
  readonly screens: ShellScreens;
}

/** Takes a listener off again. */
export type Off = () => void;

/** Stops what an event tells of. Only good until the listener has returned. */
export type Prevent = () => void;

export interface Point {
  x: number;
  y: number;
}

export interface Size {
  width: number;
  height: number;
}

export interface Bounds extends Point, Size {}

// ---------------------------------------------------------------------------- PROGRAM

export interface ShellProgram {
  /** The operating system as the runtime names it: "win32", "darwin", "linux" and others. */
  readonly platform: string;
  /** Whether this is a built program, and not a developer's run. */
  readonly packaged: boolean;
  /** The program's own version. */
  readonly version: string;
  readonly shell: { readonly name: string; readonly version: string };
  readonly pageEngine: { readonly name: string; readonly version: string };
  readonly systemVersion: string;
  readonly executablePath: string;
  /** The program's folder for this user of the computer. */
  readonly userDataFolder: string;

  // Before ready

  /**
   * Makes the scheme standard and secure: its pages have an origin of their own, streamed fetch,
   * workers, service workers and media devices.
   */
  declareScheme(name: string): void;
  /** True for the first program of this user; every later start answers false. */
  takeTheOneInstance(): boolean;
  /** The one instance hears each later start of the program. */
  onLaterStart(listener: () => void): Off;
  /** Ends the process at once, with no window and no event. */
  endNow(): void;
  whenReady(): Promise<void>;

  // Pages' files

  /** Answers every request for an address of the scheme. */
  serveScheme(name: string, handler: (request: Request) => Response | Promise<Response>): void;
  /** A file as a streamed response with the type of its ending; fails when it cannot be read. */
  readAsResponse(filePath: string): Promise<Response>;
  /** Forgets what the page engine keeps of the web by itself: the answers it cached, and cookies. */
  forgetTheWeb(): Promise<void>;
  /** Told the name of each file of a page whose download ended before the file was whole, unless the person ended it. */
  onDownloadFailed(listener: (name: string) => void): Off;

  // The end

  /** Asks the program to end: every window is closed, and whoever listens may hold it. */
  quit(): void;
  /** Told each time the program is asked to quit. Prevented, it runs on until it is asked again. */
  onQuitAsked(listener: (prevent: Prevent) => void): Off;
  /** Told when all windows have closed and the program is about to end. May be prevented too. */
  onLastMoment(listener: (prevent: Prevent) => void): Off;
  /** Told once, in the process's last turn: nothing asynchronous runs any more. */
  onEnded(listener: (exitCode: number) => void): Off;
  /** While anybody listens here, the program does not quit by itself with its last window. */
  onAllWindowsClosed(listener: () => void): Off;

  // The computer around it

  /** Opens an address in the computer's own browser. */
  openOutside(address: string): Promise<void>;
  /** The theme of menus, boxes and of the colour preference that every page reads. */
  setTheme(mode: ThemeMode): void;
  /** Reads a picture from a data address or a file, for icons and overlays. */
  pictureOf(source: string): ShellPicture;
  writeToClipboard(text: string): void;
  /** Linux: the number on the program's launcher; 0 takes it away. */
  setBadgeCount(count: number): void;

  /** What macOS alone offers; none elsewhere. */
  readonly mac: MacProgram | undefined;
}

export type ThemeMode = 'light' | 'dark' | 'system';

/** A picture that the shell has read. Only the shell looks inside. */
export interface ShellPicture {
  readonly isEmpty: boolean;
}

export interface MacProgram {
  /** The text on the Dock icon; the empty text clears it. */
  setDockBadge(text: string): void;
  setDockIcon(picture: ShellPicture): void;
  /** Takes the focus from the application in front. */
  becomeActive(): void;
  isInApplicationsFolder(): boolean;
  /** Moves the program; once moved, it quits and opens again from there. Throws when it fails. */
  moveToApplicationsFolder(): boolean;
  /** Told when the system's own updater holds a downloaded build. */
  onUpdateHeld(listener: () => void): Off;
}

// ---------------------------------------------------------------------------- SECRETS

export interface ShellSecrets {
  /** True only when the system's secret store backs the sealing, never for a fixed key. */
  available(): Promise<boolean>;
  seal(text: string): Promise<Uint8Array>;
  /** Rejects for bytes that were not sealed here. */
  unseal(bytes: Uint8Array): Promise<string>;
}

// ---------------------------------------------------------------------------- BRIDGE

export interface ShellBridge {
  /** Answers a channel's requests. What `work` throws reaches the page as an error in its words. */
  answer(channel: string, work: (value: unknown, sender: BridgeSender) => unknown): void;
  /** Hears a channel's one-way messages. */
  hear(channel: string, listener: (value: unknown, sender: BridgeSender) => void): Off;
}

export interface BridgeSender {
  readonly page: ShellPage;
  /** The address of the frame that sent the message, which need not be the page's own. */
  readonly frameAddress: string;
}

// ---------------------------------------------------------------------------- WINDOWS

export interface ShellWindows {
  /** Makes a hidden window with an empty page. */
  make(options: WindowOptions): ShellWindow;
  /** Makes a page that can be laid over this window's own. It goes with `page.close()`. */
  makeView(window: ShellWindow, settings: PageSettings): ShellView;
  /** Told of each window from now on, whoever makes it. */
  onMade(listener: (window: ShellWindow) => void): Off;
}

export interface WindowOptions {
  title: string;
  icon?: ShellPicture;
  /** Without a place, the system finds one. */
  bounds?: Size | Bounds;
  leastSize?: Size;
  /**
   * - "system": the system's frame and title bar;
   * - "none": no frame, the page draws all;
   * - "buttons-inside": macOS's own buttons lie within the page at `buttonsPosition`.
   */
  frame: 'system' | 'none' | 'buttons-inside';
  buttonsPosition?: Point;
  page: PageSettings;
  /** Left out of the taskbar, the window switcher and the macOS window menu. */
  unlisted?: boolean;
  /** Stays above other windows. */
  onTop?: boolean;
  fixedSize?: boolean;
  /** What lies behind the page shows through. */
  clear?: boolean;
}

/**
 * Every page runs sandboxed, apart from the world of its bridge script, with web security on and
 * without the main process's runtime. Only this differs.
 */
export interface PageSettings {
  /** The name of the script that runs before the page's own: "index", "recorder" and so on. */
  bridgeScript: string;
  /** Timers and drawing go on at full speed while nobody sees the page. */
  fullSpeedWhileHidden?: boolean;
}

export interface ShellWindow {
  readonly page: ShellPage;
  isDestroyed(): boolean;

  show(): void;
  showWithoutFocus(): void;
  hide(): void;
  isVisible(): boolean;
  focus(): void;
  blur(): void;

  maximize(): void;
  isMaximized(): boolean;
  minimize(): void;
  isMinimized(): boolean;
  /** A minimized window comes back as it was; a maximized one takes its restored bounds. */
  restore(): void;
  setFullScreen(on: boolean): void;
  isFullScreen(): boolean;

  /** The bounds that the window has when neither maximized nor in full screen. */
  restoredBounds(): Bounds;
  /** Where its page lies on the screen. */
  contentBounds(): Bounds;
  setBounds(bounds: Bounds): void;

  /** Closes it as the system's close button does: the page may object. */
  close(): void;
  /** Closes it at once; the page is not asked. */
  destroy(): void;

  /** Lays one of this window's views over its page, on top of those that lie there. */
  lay(view: ShellView): void;
  /** Takes the view off; it keeps its page and can be laid again. */
  takeOff(view: ShellView): void;

  /** Windows: a picture over the taskbar button, with words for screen readers. None clears it. */
  setOverlay(picture: ShellPicture | null, words: string): void;
  /** macOS: where the system's buttons lie within the page. */
  setButtonsPosition(position: Point): void;
  /** Windows and macOS: no capture of the screen shows the window. */
  setContentProtection(on: boolean): void;
  /** The window's id among the capture sources. */
  captureId(): string;

  onReadyToShow(listener: () => void): Off;
  onFocused(listener: () => void): Off;
  onResized(listener: () => void): Off;
  onMaximized(listener: () => void): Off;
  /** Told when a maximized window has taken its restored bounds. */
  onRestored(listener: () => void): Off;
  onFullScreenChanged(listener: (on: boolean) => void): Off;
  /** The page sets a title; prevented, the window keeps its own. */
  onPageTitle(listener: (title: string, prevent: Prevent) => void): Off;
  onClosed(listener: () => void): Off;
}

// ---------------------------------------------------------------------------- PAGES AND VIEWS

export interface ShellPage {
  isDestroyed(): boolean;
  /** Settles once the page has loaded; fails when it cannot be. */
  load(address: string): Promise<void>;
  /** Sends one value to the page's bridge script. A page that is gone loses it. */
  send(channel: string, value?: unknown): void;
  focus(): void;
  close(): void;
  toggleDeveloperTools(): void;

  /** Level 0 is the actual size. One value holds for every page of the same origin. */
  zoomLevel(): number;
  setZoomLevel(level: number): void;
  /** How much larger than the actual size the page is drawn: 1 at level 0. */
  zoomFactor(): number;

  /** A fresh search starts anew; any other steps to the next place of the same words. */
  find(text: string, options: { forward: boolean; fresh: boolean }): void;
  /** Ends the search and clears the selection that it left. */
  stopFind(): void;
  onFindResult(listener: (result: FindResult) => void): Off;

  /**
   * Downloads an address with the program's cookies and asks the person where to save it. What the page has made itself
   * goes to the download folder without a question, since it may be many files at once. The person is asked all the same
   * when nothing can be written there.
   */
  download(address: string, name: string): void;
  /** Once this has settled, the page's next request to capture the screen gets this source, with no question. */
  captureNext(sourceId: string): Promise<void>;

  /** A key before the page sees it; prevented, neither page nor menu does. */
  onKey(listener: (key: PageKey, prevent: Prevent) => void): Off;
  /** A link or a script moves the page to another document. */
  onLeaving(listener: (address: string, prevent: Prevent) => void): Off;
  /** The page asks for a new window. It never gets one. */
  onNewWindowAsked(listener: (address: string) => void): Off;
  /**
   * The page objects to being unloaded, since it holds unsaved changes. Answers whether it goes all
   * the same. There is one answerer; without one, the page stays.
   */
  answerUnloadObjections(leaves: () => boolean): void;

  /** The page's own frame begins to move: inside its document, or to another. */
  onNavigationStarted(listener: (navigation: { sameDocument: boolean }) => void): Off;
  onMovedInside(listener: () => void): Off;
  onNewDocument(listener: () => void): Off;
  onLoaded(listener: () => void): Off;
  /** Nothing loads any more, whether it went well or not. */
  onLoadingStopped(listener: () => void): Off;
  /** The page's process has crashed or was ended. The page can be loaded again. */
  onProcessGone(listener: () => void): Off;
  onDestroyed(listener: () => void): Off;
}

export interface PageKey {
  type: 'keyDown' | 'keyUp';
  /** The key's value in a page's keyboard events: "f", "F11", "Escape". */
  key: string;
  alt: boolean;
  control: boolean;
  meta: boolean;
  shift: boolean;
}

export interface FindResult {
  /** False while the search still counts. */
  final: boolean;
  /** The place of the match shown, from 1. */
  active: number;
  matches: number;
}

export interface ShellView {
  readonly page: ShellPage;
  /** Within the content of the window that it lies over. */
  setBounds(bounds: Bounds): void;
  /** What lies behind the view shows through where its page draws nothing. */
  clearBackground(): void;
}

// ---------------------------------------------------------------------------- MENUS

export interface ShellMenus {
  build(template: readonly MenuItem[]): ShellMenu;
  /** The macOS Menu Bar; elsewhere the menu whose keys every window hears. None takes it away. */
  setApplicationMenu(menu: ShellMenu | null): void;
}

export type MenuItem = MenuSeparator | MenuAction | MenuRoleItem | Submenu;

export interface MenuSeparator {
  type: 'separator';
}

interface MenuEntry {
  label: string;
  enabled?: boolean;
}

interface MenuKey {
  /** Such as "CmdOrCtrl+Shift+N": Cmd on macOS and Ctrl elsewhere. */
  accelerator?: string;
  /** False only shows the key beside the label. */
  registerAccelerator?: boolean;
}

export interface MenuAction extends MenuEntry, MenuKey {
  click: () => void;
}

export interface MenuRoleItem extends MenuEntry, MenuKey {
  role: MenuRole;
  /** Done in place of the role while the page of the window in front has the focus. */
  inPage?: () => void;
}

export interface Submenu extends MenuEntry {
  submenu: MenuItem[];
}

/** Commands that the system or the focused page carries out by itself. */
export type MenuRole = EditRole | MacRole;

export type EditRole = 'undo' | 'redo' | 'cut' | 'copy' | 'paste' | 'delete' | 'selectAll';

export type MacRole = 'about' | 'services' | 'hide' | 'hideOthers' | 'unhide' | 'minimize' | 'zoom' | 'front';

export interface ShellMenu {
  /** Pops up with its top left corner at a point of the window's content. */
  popUp(window: ShellWindow, options: { x: number; y: number; onClosed: () => void }): void;
  close(): void;
}

// ---------------------------------------------------------------------------- BOXES

export interface ShellBoxes {
  /** Answers the number of the button that the person pressed. */
  message(window: ShellWindow | null, options: MessageBoxOptions): Promise<number>;
  /** The same in one call: everything else waits. Only where an event wants its answer at once. */
  messageInPlace(window: ShellWindow, options: MessageBoxOptions): number;
  /** Answers the path of the picked folder, or null. */
  pickFolder(window: ShellWindow | null, options?: { startAt?: string }): Promise<string | null>;
}

export interface MessageBoxOptions {
  type: 'info' | 'question' | 'warning' | 'error';
  title?: string;
  message: string;
  detail?: string;
  buttons: string[];
  /** The button that Enter presses. */
  defaultId?: number;
  /** The answer when the person closes the box or presses Escape. */
  cancelId?: number;
  /** Windows: draws every button as a plain one, never as a command link. */
  noLink?: boolean;
}

// ---------------------------------------------------------------------------- SCREENS

export interface ShellScreens {
  /** Where the pointer is on the screen. */
  pointer(): Point;
  /** In the system's order. */
  displays(): Display[];
  primaryDisplay(): Display;
  /** The display that the bounds overlap most. */
  displayOf(bounds: Bounds): Display;
  /** Screens and windows that can be recorded, without pictures of them. */
  captureSources(types: readonly ('screen' | 'window')[]): Promise<CaptureSource[]>;
  /** The system's word on whether the program may record the screen: "granted" and others. */
  permission(): string;
}

export interface Display {
  id: number;
  size: Size;
  /** The display without taskbars and docks. */
  workArea: Bounds;
}

export interface CaptureSource {
  /** Begins with "screen:" or "window:". */
  id: string;
  name: string;
  /** The id of the screen's display; empty when the system names none. */
  displayId: string;
}
