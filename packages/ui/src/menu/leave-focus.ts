import type { FocusEvent } from 'react';

/** For floating boxes that leave the focus, and with it the caret, where it is. */

/** The element can no longer be given the focus by a script. */
export function refuseFocus<Box extends HTMLElement | null>(element: Box): Box {
  if (element) element.focus = () => {};
  return element;
}

/** On a mouse press: it moves neither the focus nor the caret. */
export function preventFocusMove(event: { preventDefault(): void }): void {
  event.preventDefault();
}

/** Hands a focus that reached a box back to where it came from. */
export function sendFocusBack(event: FocusEvent<HTMLElement>): void {
  if (event.relatedTarget instanceof HTMLElement) event.relatedTarget.focus({ preventScroll: true });
  else event.target.blur();
}
