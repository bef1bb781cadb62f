import type { FocusEvent } from 'react';

/** These functions are for popups that do not change the focus or the caret. */

/** Prevents scripts from focusing the element. */
export function refuseFocus<Box extends HTMLElement | null>(element: Box): Box {
  if (element) element.focus = () => {};
  return element;
}

/** For `mousedown`: neither the focus nor the caret moves. */
export function preventFocusMove(event: { preventDefault(): void }): void {
  event.preventDefault();
}

/** Returns a focus that has reached a popup to the previous element. */
export function sendFocusBack(event: FocusEvent<HTMLElement>): void {
  if (event.relatedTarget instanceof HTMLElement) event.relatedTarget.focus({ preventScroll: true });
  else event.target.blur();
}
