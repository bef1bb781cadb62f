/*
 * Lets a page control the Program Window that it belongs to and ask about it. No request takes a
 * window as its argument: `windowOfSender` finds it from the asking page and throws if there is
 * none. The taskbar count and the theme concern no particular window, so their values go on
 * without that lookup.
 */
import type { FileMenuItem } from '../../shared/page-menu-actions';
import type { ShellWindow } from '../desktop-shell/desktop-shell';
import type { MenuBar } from '../menus/menu-bar';
import type { TitleBarMenus } from '../menus/title-bar-menus';
import type { AlertingWindow } from '../windows/alerting-window';
import type { ProgramWindows } from '../windows/program-windows';
import type { TaskbarCountShower } from '../windows/taskbar-count';
import type { WindowControls } from '../windows/window-controls';
import { fileMenuActionsOf, menuOnBar, wordsToFind } from './argument-checks';
import type { Answer, WindowOfSender } from './bridge-answer';

export interface WindowBridgeParts {
  readonly windows: ProgramWindows;
  readonly alertingWindow: AlertingWindow;
  bringToFront(window: ShellWindow): void;
  regainKeyboard(window: ShellWindow): void;
  openWindow(from: ShellWindow): void;
  readonly taskbar: TaskbarCountShower;
  readonly windowControls: WindowControls;
  readonly titleBarMenus: TitleBarMenus;
  /**
   * What each window's page last reported. The weak keys let a window that is gone be collected
   * together with its actions.
   */
  readonly pageActions: WeakMap<ShellWindow, readonly FileMenuItem[]>;
  /** Undefined except on macOS. */
  readonly menuBar: MenuBar | undefined;
  /**
   * Takes the page's value unchecked, so the implementation must cope with any type.
   */
  followPageTheme(mode: unknown): void;
}

/** Registers the handlers for what a page requests of its own window. */
export function registerWindowHandlers(
  answer: Answer,
  windowOfSender: WindowOfSender,
  parts: WindowBridgeParts,
): void {
  const { windows, alertingWindow, taskbar, windowControls, titleBarMenus, pageActions, menuBar } = parts;
  const findBarOf = (window: ShellWindow) => windows.findBarOf(window);

  answer('bringToFront', (_, sender) => parts.bringToFront(windowOfSender(sender)));
  answer('regainKeyboard', (_, sender) => parts.regainKeyboard(windowOfSender(sender)));
  answer('showTaskbarCount', (shown) => taskbar.show(shown));
  answer('minimizeWindow', (_, sender) => windowControls.minimize(windowOfSender(sender)));
  answer('toggleMaximizeWindow', (_, sender) => windowControls.toggleMaximize(windowOfSender(sender)));
  answer('closeWindow', (_, sender) => windowControls.close(windowOfSender(sender)));
  answer('isWindowMaximized', (_, sender) => windowControls.isMaximized(windowOfSender(sender)));
  answer('openTitleBarMenu', (value, sender) => {
    const { kind, bar } = menuOnBar(value);
    return titleBarMenus.open(windowOfSender(sender), kind, bar);
  });
  answer('reportPageActions', (value, sender) => {
    // The check comes first, so a malformed report throws before it can replace the window's
    // earlier actions.
    const actions = fileMenuActionsOf(value);
    const window = windowOfSender(sender);
    pageActions.set(window, actions);
    // The actions are stored for any window, but the menu bar changes just for the last used one.
    // With windows A and B, and B used last, a report from A is kept in `pageActions` and leaves
    // B's menu in place. Where `menuBar` is undefined, storing is all that happens.
    if (window === windows.lastUsed()) menuBar?.show(window, actions);
  });
  answer('openProgramWindow', (_, sender) => parts.openWindow(windowOfSender(sender)));
  // Compares object identity, so `windowOf` and `lastUsed` must give the same object for the same
  // window.
  answer('isLastUsedWindow', (_, sender) => windowOfSender(sender) === windows.lastUsed());
  answer('isAlertingWindow', (_, sender) => windowOfSender(sender) === alertingWindow.current());
  answer('watchesMessages', (_, sender) => alertingWindow.watches(windowOfSender(sender)));
  answer('closeOtherWindows', (_, sender) => windows.closeOthers(windowOfSender(sender)));
  answer('followPageTheme', (mode) => parts.followPageTheme(mode));
  answer('findBarSearch', (value, sender) => {
    const { text, direction } = wordsToFind(value);
    // A window without a find bar ignores the search, but the words have been checked by then.
    findBarOf(windowOfSender(sender))?.search(text, direction);
  });
  answer('findBarClose', (_, sender) => findBarOf(windowOfSender(sender))?.close());
}
