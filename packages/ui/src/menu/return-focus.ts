import { isTextBox } from '@velmora/core/web/first-box';
import { focusIsHeld } from '@velmora/core/web/keyboard/focus-is-held';
import { focusOpener, setOpener } from '@velmora/hooks/shared/use-dialog-focus';
import type { FocusEvent } from 'react';

/** For the content of a menu that has no button of its own: notes where the focus was before. */
export function noteFocusBefore({
  currentTarget: menu,
  relatedTarget: before,
}: FocusEvent<HTMLElement>): void {
  if (before instanceof HTMLElement && !menu.contains(before)) setOpener(menu, before);
}

/**
 * For the content of a menu with its own button. The menu closes with the focus on that button, but if the person was
 * writing when they opened it, they go on in their text. If the chosen item has moved the focus, it stays there.
 */
export const RETURNS_TO_TEXT = {
  onFocus(event: FocusEvent<HTMLElement>): void {
    if (isTextBox(event.relatedTarget)) noteFocusBefore(event);
  },
  onCloseAutoFocus(event: Event): void {
    if (!focusIsHeld()) focusOpener(event.currentTarget as Element);
    if (focusIsHeld()) event.preventDefault();
  },
};
