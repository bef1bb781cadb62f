import type { FileMenuItem } from '../../shared/page-menu-actions';
import type { ProgramMenuBar } from '../menus/program-menu-bar';
import type { ShellWindow } from '../desktop-shell/desktop-shell';
import type { PageViewActions } from './page-view';
import type { ProgramWindows } from './program-windows';
import type { TaskbarCountShower } from './taskbar-count';
import type { WindowCloseThen } from './window-close-then';

/** The program's windows and whatever belongs to them all. Made before the first of them opens. */
export interface ProgramWindowSet {
  readonly programWindows: ProgramWindows;
  /** The View Menu's actions over a window. */
  pageView(window: ShellWindow): PageViewActions;
  readonly taskbar: TaskbarCountShower;
  readonly windowCloseThen: WindowCloseThen;
  /** What each window's page last said that its File Menu offers. */
  readonly pageActionsOf: WeakMap<ShellWindow, readonly FileMenuItem[]>;
  attachMenuBar: ProgramMenuBar['attach'];
  /** Builds the macOS Menu Bar again over a window, or over none. */
  showMenuBarOver: ProgramMenuBar['showOver'];
  /** Opens a window on the start address, cascaded from the one that asked. */
  openAWindow(from?: ShellWindow): ShellWindow;
  /** Brings a window to the front; without one, a new window opens. */
  bringToFront(window?: ShellWindow): void;
}
