import { BRIDGE_CHANNELS } from '../../shared/bridge-channels';
import { START_ADDRESS } from '../app-origin';
import type {
  Bounds,
  DesktopShell,
  PageKey,
  PageSettings,
  ShellPicture,
  ShellWindow,
  WindowOptions,
} from '../desktop-shell/desktop-shell';
import type { OpenOutside } from '../open-outside';
import { keepThePagesInside } from './keep-the-pages-inside';
import { SYSTEM_BUTTONS_POSITION, tellWindowView } from './system-buttons';

/** The title in the taskbar and the window switcher, whatever title the page sets. */
const WINDOW_TITLE = 'Velmora';
const DEFAULT_SIZE = { width: 1280, height: 800 };
const LEAST_SIZE = { width: 800, height: 600 };

/** The settings of every page that has the whole bridge: the main page, and the Find Bar over it. */
export const PAGE_SETTINGS: PageSettings = { bridgeScript: 'index' };

export interface MainWindowParts {
  readonly shell: DesktopShell;
  /** The restored bounds. Without them, the system chooses the position. */
  readonly bounds?: Bounds;
  /** One of the program's own addresses. The default is the start address. */
  readonly address?: string;
  readonly icon: ShellPicture;
  readonly openOutside: OpenOutside;
  /** Opens one of the program's own addresses in another window. */
  openBeside(window: ShellWindow, address: string): void;
  /**
   * Handles a key of the program's own menus and returns true. The page then does not get the key. Returns false for
   * other keys.
   */
  takesKey(window: ShellWindow, key: PageKey): boolean;
  /** Asks whether a page with unsaved changes may be closed. */
  askToUnload(window: ShellWindow): boolean;
}

export interface MainWindow {
  readonly window: ShellWindow;
  /** Loads the page again if its process has gone and was not replaced. */
  loadIfGone(): void;
}

/** Creates a window that loads the main page. It appears, maximized, when its page has been drawn. */
export function createMainWindow(parts: MainWindowParts): MainWindow {
  const { shell, bounds = DEFAULT_SIZE, address = START_ADDRESS, icon, takesKey, askToUnload } = parts;
  const { platform, packaged } = shell.program;
  const window = shell.windows.make({
    title: WINDOW_TITLE,
    icon,
    bounds,
    leastSize: LEAST_SIZE,
    page: PAGE_SETTINGS,
    ...windowFrameOf(platform),
  });
  const { page } = window;

  onceDrawn(window, () => {
    window.maximize();
    window.show();
  });
  window.onPageTitle((_title, prevent) => prevent());

  const tellMaximized = () => page.send(BRIDGE_CHANNELS.maximizedChanged, window.isMaximized());
  window.onMaximized(tellMaximized);
  window.onRestored(tellMaximized);
  if (platform === 'darwin') window.onFullScreenChanged(() => tellWindowView(window));

  keepThePagesInside(page, parts.openOutside, (asked) => parts.openBeside(window, asked));
  page.answerUnloadObjections(() => askToUnload(window));
  page.onKey((key, prevent) => {
    if (takesKey(window, key)) {
      prevent();
    } else if (!packaged && isDeveloperToolsKey(key, platform)) {
      prevent();
      page.toggleDeveloperTools();
    }
  });

  let isGone = false;
  const load = () => {
    isGone = false;
    page.load(address).catch((error: unknown) => {
      if (!window.isDestroyed()) console.warn('The main page did not load.', error);
    });
  };
  let hasLoaded = false;
  page.onLoaded(() => void (hasLoaded = true));
  page.onProcessGone(() => {
    // Loads the page again after a crash, because without it the window has no buttons. A page that crashed while it
    // was loading might crash again and again, so it waits until the person asks for the window.
    isGone = true;
    if (hasLoaded && !window.isDestroyed()) load();
    hasLoaded = false;
  });
  load();
  return {
    window,
    loadIfGone() {
      if (isGone) load();
    },
  };
}

/** On Wayland, a hidden window is often never reported as ready to show, so a loaded page counts too. */
function onceDrawn(window: ShellWindow, listener: () => void): void {
  const handle = () => {
    for (const off of offs) off();
    listener();
  };
  const offs = [window.onReadyToShow(handle), window.page.onLoaded(handle)];
}

/** macOS has its own buttons inside the Title Bar. On other systems, the page draws them. */
function windowFrameOf(platform: string): Pick<WindowOptions, 'frame' | 'buttonsPosition'> {
  return platform === 'darwin'
    ? { frame: 'buttons-inside', buttonsPosition: SYSTEM_BUTTONS_POSITION }
    : { frame: 'none' };
}

function isDeveloperToolsKey({ key, control, shift, meta, alt }: PageKey, platform: string): boolean {
  // While Option is pressed, macOS turns the letter into an accent.
  if (platform === 'darwin') return meta && alt && ['i', 'ˆ', 'dead'].includes(key.toLowerCase());
  return control && shift && key.toLowerCase() === 'i';
}
