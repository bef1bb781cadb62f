import type { Timers } from '@velmora/core/time/timers';
import { BRIDGE_CHANNELS } from '../../shared/bridge-channels';
import type { FileMenuItem } from '../../shared/page-menu-actions';
import type {
  DesktopShell,
  MessageBoxOptions,
  PageKey,
  ShellPicture,
  ShellWindow,
} from '../desktop-shell/desktop-shell';
import { createProgramFindBar, isFindKey } from '../find-bar/find-bar';
import { createProgramMenuBar, type ProgramMenuBar } from '../menus/menu-bar';
import { viewKeyAction } from '../menus/view-key-action';
import type { OpenOutside } from '../open-outside';
import { createAlertingWindow, type AlertingWindow } from './alerting-window';
import { createMainWindow } from './main-window';
import { createPageView, type PageViewActions } from './page-view';
import { createProgramWindows, type ProgramWindows } from './program-windows';
import { placeSystemButtons } from './system-buttons';
import { createTaskbarCount, type TaskbarCountShower } from './taskbar-count';
import { createWindowCloseThen, type WindowCloseThen } from './window-close-then';

/** The program's windows and everything that they share. Created before the first of them opens. */
export interface ProgramWindowSet {
  readonly programWindows: ProgramWindows;
  readonly alertingWindow: AlertingWindow;
  /** The View Menu's actions for a window. */
  pageView(window: ShellWindow): PageViewActions;
  readonly taskbar: TaskbarCountShower;
  readonly windowCloseThen: WindowCloseThen;
  /** The File Menu's items that each window's page offers, as it last reported. */
  readonly pageActionsOf: WeakMap<ShellWindow, readonly FileMenuItem[]>;
  attachMenuBar: ProgramMenuBar['attach'];
  /** Builds the macOS Menu Bar again, for a window or for none. */
  showMenuBarOver: ProgramMenuBar['showOver'];
  /**
   * Opens a window, slightly below and to the right of the window that asked. Without an address, it opens the start
   * address.
   */
  openAWindow(from?: ShellWindow, address?: string): ShellWindow;
  /** Brings a window to the front, also one whose page has crashed, or opens a new one if there is none. */
  bringToFront(window?: ShellWindow): void;
  /** Must be called after a system dialog that blocked the window's page. */
  regainKeyboard(window: ShellWindow): void;
}

export interface ProgramWindowSetParts {
  readonly shell: DesktopShell;
  readonly openOutside: OpenOutside;
  /** The icon on the windows' taskbar buttons. Only called when the program is ready. */
  icon(): ShellPicture;
  readonly timers: Pick<Timers, 'after'>;
}

export function createProgramWindowSet(parts: ProgramWindowSetParts): ProgramWindowSet {
  const { shell, openOutside, icon, timers } = parts;
  const { platform, mac } = shell.program;
  const allWindows = () => programWindows.all();
  const loadIfGone = new WeakMap<ShellWindow, () => void>();

  const menuBar = createProgramMenuBar();
  const taskbar = createTaskbarCount({ program: shell.program, windows: allWindows });
  const windowCloseThen = createWindowCloseThen(allWindows);
  const pageView = createPageView(() => {
    for (const window of allWindows()) {
      programWindows.findBarOf(window)?.relayout();
      placeSystemButtons(window, platform);
    }
  });

  const programWindows = createProgramWindows({
    makeWindow(bounds, address) {
      const { window, ...page } = createMainWindow({
        shell,
        icon: icon(),
        openOutside,
        openBeside: openAWindow,
        takesKey,
        askToUnload,
        ...(bounds && { bounds }),
        ...(address && { address }),
      });
      loadIfGone.set(window, page.loadIfGone);
      window.onClosed(() => windowCloseThen.closed(window));
      alertingWindow.add(window);
      window.page.onLoaded(() => placeSystemButtons(window, platform));
      return window;
    },
    makeFindBar: (window) =>
      createProgramFindBar(shell, window, (action) => pageView(window)[action](), timers),
    workAreaOf: (bounds) => shell.screens.displayOf(bounds).workArea,
    onLastUsedChange(lastUsed) {
      for (const window of allWindows()) {
        window.page.send(BRIDGE_CHANNELS.lastUsedWindowChanged, window === lastUsed);
      }
      alertingWindow.update();
      menuBar.showOver(lastUsed);
    },
  });
  const alertingWindow = createAlertingWindow({
    lastUsed: programWindows.lastUsed,
    tell: (window, isAlerting) => window.page.send(BRIDGE_CHANNELS.alertingWindowChanged, isAlerting),
  });

  function takesKey(window: ShellWindow, key: PageKey): boolean {
    if (isFindKey(key, platform)) {
      programWindows.findBarOf(window)?.open();
      return true;
    }
    const action = viewKeyAction(key, platform);
    if (action) pageView(window)[action]();
    return action !== undefined;
  }

  function askToUnload(window: ShellWindow): boolean {
    const leaves = leavesOn(shell.boxes.messageInPlace(window, LEAVE_QUESTION));
    regainKeyboard(window);
    if (!leaves) windowCloseThen.stayed();
    return leaves;
  }

  /**
   * After a native dialog that blocked the page, text boxes in Electron on Windows ignore the keyboard until the window
   * has lost and regained the focus.
   */
  function regainKeyboard(window: ShellWindow): void {
    if (platform !== 'win32' || window.isDestroyed()) return;
    window.blur();
    window.focus();
  }

  function openAWindow(from?: ShellWindow, address?: string): ShellWindow {
    const window = programWindows.open(from, address);
    taskbar.showOn(window);
    return window;
  }

  return {
    programWindows,
    alertingWindow,
    pageView,
    taskbar,
    windowCloseThen,
    pageActionsOf: menuBar.pageActionsOf,
    attachMenuBar: menuBar.attach,
    showMenuBarOver: menuBar.showOver,
    openAWindow,
    regainKeyboard,
    bringToFront(window) {
      if (!window) {
        openAWindow();
        return;
      }
      loadIfGone.get(window)?.();
      if (window.isMinimized()) window.restore();
      window.show();
      window.focus();
      mac?.becomeActive();
    },
  };
}

const LEAVE = 0;
const STAY = 1;

/** The question before a page with unsaved changes is closed. The changes are only lost if the person confirms. */
export const LEAVE_QUESTION: MessageBoxOptions = {
  type: 'question',
  title: '要離開嗎？',
  message: '要離開嗎？',
  detail: '你做的變更可能不會儲存。',
  buttons: ['離開', '取消'],
  defaultId: STAY,
  cancelId: STAY,
  noLink: true,
};

export const leavesOn = (response: number) => response === LEAVE;
