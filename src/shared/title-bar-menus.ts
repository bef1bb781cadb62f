import type { FileMenuItem } from './page-menu-actions';

/** The menus of the Title Bar, in their order. */
export const TITLE_BAR_MENU_KINDS = ['file', 'edit', 'view', 'help'] as const;

export type TitleBarMenuKind = (typeof TITLE_BAR_MENU_KINDS)[number];

export const MENU_NAMES: Readonly<Record<TitleBarMenuKind, string>> = {
  file: '檔案',
  edit: '編輯',
  view: '檢視',
  help: '說明',
};

/** The position and size of a menu button, in CSS pixels from the page's top left corner. */
export interface ButtonBox {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

/** What a page sends when it requests a menu. */
export interface TitleBar {
  readonly buttons: Readonly<Partial<Record<TitleBarMenuKind, ButtonBox>>>;
  /** The File Menu's items that the page offers now. */
  readonly actions: readonly FileMenuItem[];
}

export function isTitleBarMenuKind(value: unknown): value is TitleBarMenuKind {
  return (TITLE_BAR_MENU_KINDS as readonly unknown[]).includes(value);
}
