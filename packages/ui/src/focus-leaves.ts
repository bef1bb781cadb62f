import type { FocusEvent } from 'react';

/** Whether a lost focus goes out of an element, rather than to another place in it or to another window. */
export function focusLeaves(element: Element, event: FocusEvent): boolean {
  // While another window has the focus, the page's active element stays what it was.
  return !element.contains(event.relatedTarget) && !element.contains(document.activeElement);
}
