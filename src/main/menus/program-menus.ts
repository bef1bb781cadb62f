/*
 * Builds the File, Edit, View and Help templates through functions of a window, and hands the same
 * functions to two places. The title bar menus are created on every platform and call them for the
 * window whose button was pressed. The menu bar is created on macOS alone, and the functions
 * accept an undefined window for it. Each call makes a new template, so a menu follows the window
 * it is built for. Chosen items act through the window's page, the window set, the window controls
 * or the shell.
 */
import type { Timers } from '@velmora/core/time/timers';
import { BRIDGE_CHANNELS } from '../../shared/bridge-channels';
import type { FileMenuItem, PageMenuAction } from '../../shared/page-menu-actions';
import type { DesktopShell, ShellWindow } from '../desktop-shell/desktop-shell';
import type { OpenOutside } from '../open-outside';
import type { DesktopUpdate } from '../updates/desktop-updates';
import type { ProgramWindowSet } from '../windows/program-window-set';
import type { WindowControls } from '../windows/window-controls';
import { aboutDetailsOf, aboutItem, type HelpParts, helpMenuTemplate } from './help-menu';
import { createMenuBar } from './menu-bar';
import { editMenuTemplate, fileMenuTemplate, viewMenuTemplate } from './menu-templates';
import type { MenuBar } from './menu-bar';
import { createTitleBarMenus, type TitleBarMenus } from './title-bar-menus';

export interface ProgramMenusParts {
  readonly shell: DesktopShell;
  readonly siteAddress: string;
  readonly openOutside: OpenOutside;
  updates(): DesktopUpdate;
  readonly windowControls: WindowControls;
  readonly windows: ProgramWindowSet;
  readonly timers: Pick<Timers, 'every' | 'now'>;
}

export interface ProgramMenus {
  /** Undefined except on macOS. */
  readonly menuBar: MenuBar | undefined;
  readonly titleBarMenus: TitleBarMenus;
}

/**
 * Creates the File, Edit, View and Help Menu. They are in the Menu Bar on macOS, and under the Title Bar's buttons on
 * other systems.
 */
export function createProgramMenus(parts: ProgramMenusParts): ProgramMenus {
  // This takes updates off its object, so an implementation of it cannot count on being called as
  // a method of parts.
  const { shell, siteAddress, openOutside, updates, windowControls, windows, timers } = parts;
  const { program, menus, boxes, screens } = shell;
  const { platform } = program;

  const helpParts = (window: ShellWindow | undefined): HelpParts => ({
    siteAddress,
    openOutside,
    updates,
    // The window may have closed since the menu was built. The box then gets null in place of a
    // window that no longer exists.
    showMessageBox: (options) => boxes.message(window && !window.isDestroyed() ? window : null, options),
    aboutDetails: aboutDetailsOf(program, siteAddress),
    copy: (text) => program.writeToClipboard(text),
  });

  // Takes the window first and the action later, so that a menu's actions stay tied to the window
  // it was built for. Without a window, nothing is sent.
  const carryOut = (window: ShellWindow | undefined) => (action: PageMenuAction) =>
    window?.page.send(BRIDGE_CHANNELS.titleBarPageAction, action);
  const file = (offered: readonly FileMenuItem[], window: ShellWindow | undefined) =>
    fileMenuTemplate(platform, offered, {
      carryOut: carryOut(window),
      openWindow: () => void windows.openAWindow(window),
      closeWindow: () => window && !window.isDestroyed() && windowControls.close(window),
    });
  const edit = (window: ShellWindow | undefined) =>
    editMenuTemplate(
      platform,
      () => window && windows.programWindows.findBarOf(window)?.open(),
      carryOut(window),
    );
  const view = (window: ShellWindow | undefined) =>
    viewMenuTemplate(platform, window ? windows.pageView(window) : NO_PAGE_VIEW);
  const help = (window: ShellWindow | undefined) => helpMenuTemplate(helpParts(window));

  const titleBarMenus = createTitleBarMenus({
    buildMenu: (template) => menus.build(template),
    templates: {
      file,
      edit: (_offered, window) => edit(window),
      view: (_offered, window) => view(window),
      help: (_offered, window) => help(window),
    },
    pointer: () => screens.pointer(),
    timers,
  });

  if (platform !== 'darwin') {
    menus.setApplicationMenu(null);
    return { menuBar: undefined, titleBarMenus };
  }
  const menuBar = createMenuBar({
    menus,
    templates: (offered, window) => ({
      file: file(offered, window),
      edit: edit(window),
      view: view(window),
      help: help(window),
    }),
    about: (window) => aboutItem(helpParts(window)),
    // Quitting is handed over as the step that follows the closing of the windows, and is not
    // called directly here.
    quit: () => windows.windowCloseThen.closeWindowsThen(() => program.quit()),
  });
  return { menuBar, titleBarMenus };
}

const nothing = () => {};
/**
 * Stands in when there is no window, so that the View Menu can still be built and these actions do
 * nothing.
 */
const NO_PAGE_VIEW = { zoomIn: nothing, zoomOut: nothing, resetZoom: nothing, toggleFullScreen: nothing };
