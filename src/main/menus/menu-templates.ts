import {
  type EditStep,
  type FileMenuItem,
  NEW_ITEM_MENU_ITEMS,
  type PageMenuAction,
} from '../../shared/page-menu-actions';
import type { MenuItem } from '../desktop-shell/desktop-shell';
import type { PageViewActions } from '../windows/page-view';

export type MenuTemplate = MenuItem[];

const SEPARATOR: MenuItem = { type: 'separator' };

export interface FileMenuWork {
  /** Sends an action to the window's page. */
  carryOut(action: PageMenuAction): void;
  openWindow(): void;
  closeWindow(): void;
}

/** Items that the page does not offer at the moment are disabled. */
export function fileMenuTemplate(
  platform: string,
  offered: readonly FileMenuItem[],
  { carryOut, openWindow, closeWindow }: FileMenuWork,
): MenuTemplate {
  const isMac = platform === 'darwin';
  const pageItem = (label: string, action: PageMenuAction & FileMenuItem): MenuItem => ({
    label,
    enabled: offered.includes(action),
    click: () => carryOut(action),
  });
  return [
    {
      label: '新增視窗',
      accelerator: 'CmdOrCtrl+Shift+N',
      // On other systems, the page handles this key.
      registerAccelerator: isMac,
      enabled: offered.includes('newWindow'),
      click: openWindow,
    },
    SEPARATOR,
    ...NEW_ITEM_MENU_ITEMS.map(({ label, action }) => pageItem(label, action)),
    SEPARATOR,
    { label: '關閉', ...(isMac && { accelerator: 'Cmd+W' }), click: closeWindow },
    SEPARATOR,
    pageItem('登出', 'signOut'),
  ];
}

export function editMenuTemplate(
  platform: string,
  openFindBar: () => void,
  takeStep: (step: EditStep) => void,
): MenuTemplate {
  const { redo, registers } = menuKeysOf(platform);
  const registerAccelerator = registers.edit;
  // The browser's own undo and redo miss most edits of an editor, which are made by script. So the page carries out
  // both. On macOS, the items are also used in text boxes outside the page, such as the Find Bar's and those of
  // system dialogs.
  const step = (role: EditStep) =>
    platform === 'darwin' ? { role, inPage: () => takeStep(role) } : { click: () => takeStep(role) };
  return [
    { label: '復原', ...step('undo'), accelerator: 'CmdOrCtrl+Z', registerAccelerator },
    { label: '重做', ...step('redo'), accelerator: redo, registerAccelerator },
    SEPARATOR,
    { label: '剪下', role: 'cut', accelerator: 'CmdOrCtrl+X', registerAccelerator },
    { label: '複製', role: 'copy', accelerator: 'CmdOrCtrl+C', registerAccelerator },
    { label: '貼上', role: 'paste', accelerator: 'CmdOrCtrl+V', registerAccelerator },
    // macOS registers every key that a menu shows, so Delete would no longer work in a text box.
    {
      label: '刪除',
      role: 'delete',
      ...(platform !== 'darwin' && { accelerator: 'Delete', registerAccelerator }),
    },
    SEPARATOR,
    { label: '全選', role: 'selectAll', accelerator: 'CmdOrCtrl+A', registerAccelerator },
    SEPARATOR,
    {
      label: '尋找',
      accelerator: 'CmdOrCtrl+F',
      registerAccelerator: registers.find,
      click: openFindBar,
    },
  ];
}

export function viewMenuTemplate(platform: string, view: PageViewActions): MenuTemplate {
  const { fullScreen, registers } = menuKeysOf(platform);
  const item = (label: string, accelerator: string, click: () => void): MenuItem => ({
    label,
    accelerator,
    registerAccelerator: registers.view,
    click,
  });
  return [
    item('放大', 'CmdOrCtrl+Plus', view.zoomIn),
    item('縮小', 'CmdOrCtrl+-', view.zoomOut),
    item('實際大小', 'CmdOrCtrl+0', view.resetZoom),
    SEPARATOR,
    item('全螢幕檢視', fullScreen, view.toggleFullScreen),
  ];
}

export interface MenuKeys {
  readonly redo: string;
  readonly fullScreen: string;
  readonly registers: {
    /**
     * Whether the menus handle the keys of the edit commands. On other systems than macOS, the browser handles them
     * without a menu.
     */
    readonly edit: boolean;
    /** Always false, as for `view`, because the main process handles these keys before any menu gets them. */
    readonly find: false;
    readonly view: false;
  };
}

const MENU_KEYS_OF: Readonly<Record<'win32' | 'darwin' | 'other', MenuKeys>> = {
  win32: { redo: 'Ctrl+Y', fullScreen: 'F11', registers: { edit: false, find: false, view: false } },
  darwin: {
    redo: 'Cmd+Shift+Z',
    fullScreen: 'Ctrl+Cmd+F',
    registers: { edit: true, find: false, view: false },
  },
  other: { redo: 'Ctrl+Shift+Z', fullScreen: 'F11', registers: { edit: false, find: false, view: false } },
};

export const menuKeysOf = (platform: string): MenuKeys =>
  MENU_KEYS_OF[platform === 'win32' || platform === 'darwin' ? platform : 'other'];
