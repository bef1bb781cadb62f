import { cn } from '@velmora/core/look/cn';
import type { ActionMenuRow } from '@velmora/core/form/action-menu-row';
import { MENU_BOX_CLASS, MENU_ROW_CLASS } from './dropdown-menu-look';

export const ACTION_MENU_BOX_CLASS = cn(MENU_BOX_CLASS, 'w-60');

/** The style of a separator, and of the line above a footer. */
export const ACTION_MENU_SEPARATOR_CLASS = 'my-1 border-t border-line';

export const HEADING_CLASS = 'px-3 pt-2 pb-1 text-xs text-muted';

const PLAIN_ROW_CLASS = 'text-ink';
const PLAIN_ROW_HOVER_CLASS = 'data-highlighted:bg-primary-wash data-highlighted:text-primary-ink';
const DANGER_ROW_CLASS = 'text-danger-ink';
const DANGER_ROW_HOVER_CLASS = 'data-highlighted:bg-danger-wash';

/** Radix marks the row under the pointer and the focused row in the same way, so both have the same highlight. */
export function rowClass({ danger, disabled }: ActionMenuRow): string {
  return cn(
    MENU_ROW_CLASS,
    danger ? DANGER_ROW_CLASS : PLAIN_ROW_CLASS,
    !disabled && (danger ? DANGER_ROW_HOVER_CLASS : PLAIN_ROW_HOVER_CLASS),
  );
}
