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

/** Shown by the taskbar and the window switcher, whatever the page calls itself. */
const WINDOW_TITLE = 'Velmora';
const DEFAULT_SIZE = { width: 1280, height: 800 };
const LEAST_SIZE = { width: 800, height: 600 };

/** Of every page with the whole bridge: the main page, and the Find Bar over it. */
export const PAGE_SETTINGS: PageSettings = { bridgeScript: 'index' };

export interface MainWindowParts {
  readonly shell: DesktopShell;
  /** The restored bounds; without them the system places the window. */
  readonly bounds?: Bounds;
  /** One of the program's own. The start address when not given. */
  readonly address?: string;
  readonly icon: ShellPicture;
  readonly openOutside: OpenOutside;
  /** Opens one of the program's own addresses in a window beside this one. */
  openBeside(window: ShellWindow, address: string): void;
  /** Carries out a key of the program's own; answers whether it was one. The page then never sees it. */
  takesKey(window: ShellWindow, key: PageKey): boolean;
  /** Whether a page with unsaved changes may go. */
  askToUnload(window: ShellWindow): boolean;
}

/** A window that loads the main page, and shows itself maximized once that can be seen. */
export function createMainWindow(parts: MainWindowParts): ShellWindow {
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

  const load = () => {
    page.load(address).catch((error: unknown) => {
      if (!window.isDestroyed()) console.warn('The main page did not load.', error);
    });
  };
  let hasLoaded = false;
  page.onLoaded(() => void (hasLoaded = true));
  page.onProcessGone(() => {
    // A window without its page has no buttons either. A page that ends while it loads would only end again.
    if (hasLoaded && !window.isDestroyed()) load();
    hasLoaded = false;
  });
  load();
  return window;
}

/** On Wayland a hidden window is often never reported as ready to show, so a loaded page counts as well. */
export function onceDrawn(window: ShellWindow, listener: () => void): void {
  const hear = () => {
    for (const off of offs) off();
    listener();
  };
  const offs = [window.onReadyToShow(hear), window.page.onLoaded(hear)];
}

/** macOS keeps its own buttons, inside the drawn Title Bar; elsewhere the page draws them. */
function windowFrameOf(platform: string): Pick<WindowOptions, 'frame' | 'buttonsPosition'> {
  return platform === 'darwin'
    ? { frame: 'buttons-inside', buttonsPosition: SYSTEM_BUTTONS_POSITION }
    : { frame: 'none' };
}

function isDeveloperToolsKey({ type, key, control, shift, meta, alt }: PageKey, platform: string): boolean {
  if (type !== 'keyDown') return false;
  // With Option held, macOS makes an accent of the letter.
  if (platform === 'darwin') return meta && alt && ['i', 'ˆ', 'dead'].includes(key.toLowerCase());
  return control && shift && key.toLowerCase() === 'i';
}
