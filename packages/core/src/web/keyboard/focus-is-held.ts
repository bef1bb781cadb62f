/** Marks an element that `restoreLostFocus` has focused temporarily. Any other code may move the focus away from it. */
export const KEPT_FOCUS = 'data-kept-focus';

/** Whether an element has the focus that a closing menu, a removed row or a late response must not take away. */
export function focusIsHeld(page: Document = document): boolean {
  const focused = page.activeElement;
  return focused !== null && focused !== page.body && !focused.hasAttribute(KEPT_FOCUS);
}
