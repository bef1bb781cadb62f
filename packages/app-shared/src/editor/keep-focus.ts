import { isWriting } from '@velmora/core/web/first-box';
import type { MouseEvent } from 'react';

/** For `mousedown` on controls beside the editor: the focus and the selection stay in the editor. */
export function keepFocus(event: { preventDefault(): void }): void {
  event.preventDefault();
}

/**
 * For `mousedown` on a screen around a text box. A person who is writing goes on after they have pressed a button there, and
 * their next space does not press it again. Dialogs of the screen are not part of it.
 */
export function keepFocusInText(event: MouseEvent<HTMLElement>): void {
  const { currentTarget: screen, target } = event;
  const button = target instanceof Element && screen.contains(target) && target.closest('button');
  if (button && isWriting()) event.preventDefault();
}
