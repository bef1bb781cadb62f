import type { FocusEvent } from 'react';

/** Returns whether the focus has left the element, and did not move within it or to another window. */
export function focusLeaves(element: Element, event: FocusEvent): boolean {
  // If another window gets the focus, the page's active element stays the same.
  return !element.contains(event.relatedTarget) && !element.contains(document.activeElement);
}
