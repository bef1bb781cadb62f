import type { FileMenuItem } from '../../shared/page-menu-actions';
import type { ShellWindow } from '../desktop-shell/desktop-shell';

/** The macOS Menu Bar, which belongs to one window or to none. */
export interface MenuBar {
  show(window: ShellWindow | undefined, actions: readonly FileMenuItem[]): void;
}

/** Holds the Menu Bar, which is created after the windows' own parts, and the items that each page offers in it. */
export interface ProgramMenuBar {
  readonly pageActionsOf: WeakMap<ShellWindow, readonly FileMenuItem[]>;
  attach(menuBar: MenuBar | undefined): void;
  showOver(window: ShellWindow | undefined): void;
}

export function createProgramMenuBar(): ProgramMenuBar {
  const pageActionsOf = new WeakMap<ShellWindow, readonly FileMenuItem[]>();
  let menuBar: MenuBar | undefined;

  return {
    pageActionsOf,
    attach(made) {
      menuBar = made;
    },
    showOver(window) {
      menuBar?.show(window, (window && pageActionsOf.get(window)) ?? []);
    },
  };
}
