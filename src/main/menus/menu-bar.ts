import type { FileMenuItem } from '../../shared/page-menu-actions';
import type { MenuItem, ShellMenus, ShellWindow } from '../desktop-shell/desktop-shell';
import type { MenuTemplate } from './menu-templates';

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

export interface MenuBarParts {
  readonly menus: ShellMenus;
  /** Returns the four menus for a window, or for the case that no window is open. */
  templates(
    offered: readonly FileMenuItem[],
    window: ShellWindow | undefined,
  ): Record<'file' | 'edit' | 'view' | 'help', MenuTemplate>;
  about(window: ShellWindow | undefined): MenuItem;
  quit(): void;
}

/** Creates the system's Menu Bar on macOS. */
export function createMenuBar({ menus, templates, about, quit }: MenuBarParts): MenuBar {
  return {
    show(window, offered) {
      const { file, edit, view, help } = templates(offered, window);
      const program: MenuTemplate = [
        about(window),
        { type: 'separator' },
        { label: '服務', role: 'services' },
        { type: 'separator' },
        { label: '隱藏 Velmora', role: 'hide', accelerator: 'Cmd+H' },
        { label: '隱藏其他', role: 'hideOthers', accelerator: 'Alt+Cmd+H' },
        { label: '顯示全部', role: 'unhide' },
        { type: 'separator' },
        { label: '結束 Velmora', accelerator: 'Cmd+Q', click: quit },
      ];
      menus.setApplicationMenu(
        menus.build([
          { label: 'Velmora', submenu: program },
          { label: '檔案', submenu: file },
          { label: '編輯', submenu: edit },
          { label: '檢視', submenu: view },
          { label: '說明', submenu: help },
        ]),
      );
    },
  };
}
