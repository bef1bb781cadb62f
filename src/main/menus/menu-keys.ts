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
