import { isWriting } from '@velmora/core/web/first-box';
import { isWritingAhead } from '@velmora/core/web/write-ahead';
import type { MouseEvent } from 'react';

/** For `mousedown` on controls beside the editor: the focus and the selection stay in the editor. */
export function keepFocus(event: { preventDefault(): void }): void {
  event.preventDefault();
}

/**
 * For `mousedown` on a screen around a text box. A person who is writing goes on after they have pressed a button there, and
 * their next space does not press it again. Dialogs of the screen are not part of it, nor is text that was typed before its
 * own box was there: what the button opens must not take it.
 */
export function keepFocusInText(event: MouseEvent<HTMLElement>): void {
  const { currentTarget: screen, target } = event;
  const button = target instanceof Element && screen.contains(target) && target.closest('button');
  if (button && isWriting() && !isWritingAhead()) event.preventDefault();
}
