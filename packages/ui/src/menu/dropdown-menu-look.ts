import { cn } from '@velmora/core/look/cn';
import { POPUP_MOTION_CLASS } from '@velmora/core/form/popup-look';

/** The frame of a menu. The caller must set the width. It scrolls if the window is too low. */
export const MENU_BOX_CLASS = cn(
  'z-50 max-h-(--radix-popper-available-height) overflow-y-auto rounded-md border border-line bg-surface-2 py-1 text-sm text-ink shadow-lg outline-none',
  POPUP_MOTION_CLASS,
);

export const MENU_ROW_CLASS =
  'flex min-h-8 w-full cursor-pointer items-center gap-2.5 px-3 py-1 text-left outline-none select-none data-disabled:cursor-not-allowed data-disabled:opacity-40';

/** The style of the item under the pointer, for menus that the keyboard does not control. */
export const MENU_ROW_HOVER_CLASS =
  'not-data-disabled:hover:bg-primary-wash not-data-disabled:hover:text-primary-ink';
