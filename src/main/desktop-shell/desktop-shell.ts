/**
 * Everything that the main process needs of the desktop on which it runs.
 *
 * No other part of the main process imports Electron, so the main process runs the same on Electron and on the stand-in
 * for development and tests.
 *
 * Three rules hold for all functions here:
 * - an `on…` function returns the function that unsubscribes the listener;
 * - where an event can be stopped, its listener gets `prevent`, to be called before the listener returns;
 * - a window, a page or a view is always the same object, so it can be compared and used as a key.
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

/** Unsubscribes a listener. */
export type Off = () => void;

/** Prevents what an event announces. Only works until the listener has returned. */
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
  /** The operating system as Node names it: "win32", "darwin", "linux" and others. */
  readonly platform: string;
  /** True for a packaged program, false when a developer runs it from the sources. */
  readonly packaged: boolean;
  readonly version: string;
  readonly shell: { readonly name: string; readonly version: string };
  readonly browserEngine: { readonly name: string; readonly version: string };
  readonly systemVersion: string;
  readonly executablePath: string;
  /** The folder for the program's data of this user of the computer. */
  readonly userDataFolder: string;

  // Before the program is ready

  /**
   * Makes the scheme standard and secure: its pages have their own origin, streamed fetch, workers, service workers
   * and media devices.
   */
  declareScheme(name: string): void;
  /** Returns true in the first program of this user, and false in every one that is started while it runs. */
  takeTheOneInstance(): boolean;
  /** Called in the first program each time the program is started again. */
  onLaterStart(listener: () => void): Off;
  /** Ends the process at once, without asking anybody. */
  endNow(): void;
  whenReady(): Promise<void>;

  // Files of the pages

  /** Responds to every request for an address of the scheme. */
  serveScheme(name: string, handler: (request: Request) => Response | Promise<Response>): void;
  /** Returns a file as a streamed response, with the type of its extension. Fails if the file cannot be read. */
  readAsResponse(filePath: string): Promise<Response>;
  /** Deletes the browser's cached responses and cookies. */
  forgetTheWeb(): Promise<void>;
  /**
   * Called with the name of each file whose download from a page ended before it was complete, unless the person
   * cancelled it.
   */
  onDownloadFailed(listener: (name: string) => void): Off;

  // Quitting

  /** Asks the program to quit. Every window is closed first, and a listener may prevent it. */
  quit(): void;
  /** Called each time the program is asked to quit. If prevented, it keeps running until it is asked again. */
  onQuitAsked(listener: (prevent: Prevent) => void): Off;
  /** Called when all windows have closed and the program is about to end. This can be prevented too. */
  onLastMoment(listener: (prevent: Prevent) => void): Off;
  /** Called once, directly before the process ends. Asynchronous work no longer runs then. */
  onEnded(listener: (exitCode: number) => void): Off;
  /** As long as there is a listener, the program does not quit by itself when its last window closes. */
  onAllWindowsClosed(listener: () => void): Off;

  // The computer

  /** Unlike Node's own, this reaches whatever the pages reach, since it uses the system's proxy and certificates. */
  readonly fetch: typeof fetch;
  /** Opens an address in the computer's own browser. */
  openOutside(address: string): Promise<void>;
  /** The id of the user as whom that browser runs, if not that of this program. */
  readonly browserUser?: number | undefined;
  /** Sets the theme of menus and dialogs, and the colour preference that every page reads. */
  setTheme(mode: ThemeMode): void;
  /** Reads a picture from a data URL or a file, for icons and overlays. */
  pictureOf(source: string): ShellPicture;
  writeToClipboard(text: string): void;
  /** Linux: sets the number on the program's launcher. 0 removes it. */
  setBadgeCount(count: number): void;

  /** What only macOS offers. Undefined on other systems. */
  readonly mac: MacProgram | undefined;
}

export type ThemeMode = 'light' | 'dark' | 'system';

/** A picture that was read by `pictureOf`. Only the desktop shell uses its content. */
export interface ShellPicture {
  readonly isEmpty: boolean;
}

export interface MacProgram {
  /** Sets the text on the Dock icon. An empty text removes it. */
  setDockBadge(text: string): void;
  setDockIcon(picture: ShellPicture): void;
  /** Takes the focus from the application in front. */
  becomeActive(): void;
  isInApplicationsFolder(): boolean;
  /**
   * Moves the program to the Applications folder. If it was moved, it quits and opens again from there. Throws if the
   * move fails.
   */
  moveToApplicationsFolder(): boolean;
  /** Called when the system's own updater has a downloaded build. */
  onUpdateHeld(listener: () => void): Off;
}

// ---------------------------------------------------------------------------- SECRETS

export interface ShellSecrets {
  /** True only if the system's secret store protects the encryption, and not just a fixed key. */
  available(): Promise<boolean>;
  seal(text: string): Promise<Uint8Array>;
  /** Rejects for bytes that were not encrypted by `seal` on this computer. */
  unseal(bytes: Uint8Array): Promise<string>;
}

// ---------------------------------------------------------------------------- BRIDGE

export interface ShellBridge {
  /** Responds to a channel's requests. If `work` throws, the page gets an error with the same message. */
  answer(channel: string, work: (value: unknown, sender: BridgeSender) => unknown): void;
  /** Listens to a channel's one-way messages. */
  listen(channel: string, listener: (value: unknown, sender: BridgeSender) => void): Off;
}

export interface BridgeSender {
  readonly page: ShellPage;
  /** The address of the frame that sent the message, which may differ from the page's own. */
  readonly frameAddress: string;
}

// ---------------------------------------------------------------------------- WINDOWS

export interface ShellWindows {
  /** Creates a hidden window with an empty page. */
  make(options: WindowOptions): ShellWindow;
  /** Creates a page that can be laid over this window's own. `page.close()` removes it. */
  makeView(window: ShellWindow, settings: PageSettings): ShellView;
  /** Called for each window that is created from now on. */
  onMade(listener: (window: ShellWindow) => void): Off;
}

export interface WindowOptions {
  title: string;
  icon?: ShellPicture;
  /** Without a position, the system chooses one. */
  bounds?: Size | Bounds;
  leastSize?: Size;
  /**
   * - "system": the system's frame and title bar;
   * - "none": no frame, the page draws everything;
   * - "buttons-inside": macOS's own buttons lie within the page at `buttonsPosition`.
   */
  frame: 'system' | 'none' | 'buttons-inside';
  buttonsPosition?: Point;
  page: PageSettings;
  /** Whether it is left out of the taskbar, the window switcher and the macOS window menu. */
  unlisted?: boolean;
  /** Stays above other windows. */
  onTop?: boolean;
  fixedSize?: boolean;
  /** Whether the window is transparent where the page draws nothing. */
  clear?: boolean;
}

/**
 * How pages differ. Every page is sandboxed, isolated from its bridge script and without access to Node, and has web
 * security on.
 */
export interface PageSettings {
  /** The name of the script that runs before the page's own: "index", "recorder" and so on. */
  bridgeScript: string;
  /** Whether timers and drawing continue at full speed while the page is hidden. */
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
  /** Restores a minimized window to its former state, and a maximized one to its restored bounds. */
  restore(): void;
  setFullScreen(on: boolean): void;
  isFullScreen(): boolean;

  /** The bounds of the window when it is neither maximized nor in full screen. */
  restoredBounds(): Bounds;
  /** The position and size of its page on the screen. */
  contentBounds(): Bounds;
  setBounds(bounds: Bounds): void;

  /** Closes the window like the system's close button: the page may object. */
  close(): void;
  /** Closes the window at once, without asking the page. */
  destroy(): void;

  /** Shows one of this window's views over its page, above the other views. */
  lay(view: ShellView): void;
  /** Hides the view. It keeps its page and can be shown again. */
  takeOff(view: ShellView): void;

  /** Windows: shows a picture over the taskbar button, with a text for screen readers. Null removes it. */
  setOverlay(picture: ShellPicture | null, words: string): void;
  /** macOS: sets the position of the system's buttons within the page. */
  setButtonsPosition(position: Point): void;
  /** Windows and macOS: hides the window from every capture of the screen. */
  setContentProtection(on: boolean): void;
  /** The window's id in the list of capture sources. */
  captureId(): string;

  onReadyToShow(listener: () => void): Off;
  onFocused(listener: () => void): Off;
  onResized(listener: () => void): Off;
  onMaximized(listener: () => void): Off;
  /** Called when a maximized window has got its restored bounds. */
  onRestored(listener: () => void): Off;
  onFullScreenChanged(listener: (on: boolean) => void): Off;
  /** Called when the page sets a title. If prevented, the window keeps its own. */
  onPageTitle(listener: (title: string, prevent: Prevent) => void): Off;
  onClosed(listener: () => void): Off;
}

// ---------------------------------------------------------------------------- PAGES AND VIEWS

export interface ShellPage {
  isDestroyed(): boolean;
  /** Settles when the page has loaded, and fails if it cannot be loaded. */
  load(address: string): Promise<void>;
  /** Sends one value to the page's bridge script. It is lost if the page is gone. */
  send(channel: string, value?: unknown): void;
  focus(): void;
  close(): void;
  toggleDeveloperTools(): void;

  /** Level 0 is the actual size. All pages of the same origin share one level. */
  zoomLevel(): number;
  setZoomLevel(level: number): void;
  /** The scale at which the page is drawn: 1 at level 0. */
  zoomFactor(): number;

  /** With `fresh`, starts a new search. Otherwise goes to the next match of the same text. */
  find(text: string, options: { forward: boolean; fresh: boolean }): void;
  /** Ends the search and clears the selection. */
  stopFind(): void;
  onFindResult(listener: (result: FindResult) => void): Off;

  /**
   * Downloads an address with the program's cookies and asks the person where to save it. Files that the page has
   * created itself are saved in the download folder without asking, because they may be many at once. The person is
   * only asked if nothing can be written there.
   */
  download(address: string, name: string): void;
  /**
   * After this has settled, the page's next request to capture the screen gets this source without asking the person.
   */
  captureNext(sourceId: string): Promise<void>;

  /** Called with a key before the page gets it. If prevented, neither the page nor a menu gets it. */
  onKey(listener: (key: PageKey, prevent: Prevent) => void): Off;
  /** Called when a link or a script is about to load another document in the page. */
  onLeaving(listener: (address: string, prevent: Prevent) => void): Off;
  /** Called when the page tries to open a new window, which is never allowed. */
  onNewWindowAsked(listener: (address: string) => void): Off;
  /**
   * Sets the function that is called when the page objects to being closed or left, because it has unsaved changes.
   * It returns whether the page is left anyway. Without one, the page stays.
   */
  answerUnloadObjections(leaves: () => boolean): void;

  /** Called when the page's main frame starts a navigation, inside its document or to another one. */
  onNavigationStarted(listener: (navigation: { sameDocument: boolean }) => void): Off;
  /** Called when the main frame has got a new address inside its document. */
  onMovedInside(listener: () => void): Off;
  onNewDocument(listener: () => void): Off;
  onLoaded(listener: () => void): Off;
  /** Called when nothing loads any more, whether it succeeded or not. */
  onLoadingStopped(listener: () => void): Off;
  /** Called when the page's process has crashed or was ended. The page can be loaded again. */
  onProcessGone(listener: () => void): Off;
  onDestroyed(listener: () => void): Off;
}

/** A key that is pressed, or held down. */
export interface PageKey {
  /** The key's value in a page's keyboard events: "f", "F11", "Escape". */
  key: string;
  alt: boolean;
  control: boolean;
  meta: boolean;
  shift: boolean;
}

export interface FindResult {
  /** False while matches are still being counted. */
  final: boolean;
  /** The number of the selected match, counted from 1. */
  active: number;
  matches: number;
}

export interface ShellView {
  readonly page: ShellPage;
  /** Relative to the content of the window. */
  setBounds(bounds: Bounds): void;
  /** Makes the view transparent where its page draws nothing. */
  clearBackground(): void;
}

// ---------------------------------------------------------------------------- MENUS

export interface ShellMenus {
  build(template: readonly MenuItem[]): ShellMenu;
  /** Sets the macOS Menu Bar. On other systems, only the menu's keys work, in every window. Null removes it. */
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
  /** A key such as "CmdOrCtrl+Shift+N": Cmd on macOS and Ctrl on other systems. */
  accelerator?: string;
  /** If false, the key is only shown next to the label. */
  registerAccelerator?: boolean;
}

export interface MenuAction extends MenuEntry, MenuKey {
  click: () => void;
}

export interface MenuRoleItem extends MenuEntry, MenuKey {
  role: MenuRole;
  /** Called instead of the role while the page of the front window has the focus. */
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
  /** Opens the menu with its top left corner at a point of the window's content. */
  popUp(window: ShellWindow, options: { x: number; y: number; onClosed: () => void }): void;
  close(): void;
}

export interface ShellBoxes {
  /** Returns the index of the button that the person pressed. */
  message(window: ShellWindow | null, options: MessageBoxOptions): Promise<number>;
  /**
   * Like `message`, but synchronous, so it blocks everything else. Only for events that need their answer at once.
   */
  messageInPlace(window: ShellWindow, options: MessageBoxOptions): number;
  /** Returns the path of the chosen folder, or null. */
  pickFolder(window: ShellWindow | null, options?: { startAt?: string }): Promise<string | null>;
}

export interface MessageBoxOptions {
  type: 'info' | 'question' | 'warning' | 'error';
  title?: string;
  message: string;
  detail?: string;
  buttons: string[];
  /** The index of the button that Enter presses. */
  defaultId?: number;
  /** The index that is returned if the person closes the dialog or presses Escape. */
  cancelId?: number;
  /** Windows: draws every button as a plain one, never as a command link. */
  noLink?: boolean;
}

// ---------------------------------------------------------------------------- SCREENS

export interface ShellScreens {
  /** Where the pointer is on the screen. */
  pointer(): Point;
  /** In the order that the system uses. */
  displays(): Display[];
  primaryDisplay(): Display;
  /** Returns the display that the bounds overlap most. */
  displayOf(bounds: Bounds): Display;
  /** Returns the screens and windows that can be recorded, without thumbnails. */
  captureSources(types: readonly ('screen' | 'window')[]): Promise<CaptureSource[]>;
  /** Returns the system's permission to record the screen: "granted" and others. */
  permission(): string;
}

export interface Display {
  id: number;
  size: Size;
  /** The part of the display without taskbars and docks. */
  workArea: Bounds;
}

export interface CaptureSource {
  /** Begins with "screen:" or "window:". */
  id: string;
  name: string;
  /** The id of the screen's display. Empty if the system does not tell it. */
  displayId: string;
}
