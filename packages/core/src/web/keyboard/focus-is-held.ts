/** Marks an element that has the focus only until something better asks for it: see `keepLostFocus`. */
export const KEPT_FOCUS = 'data-kept-focus';

/** Whether some element has the focus, which a closing menu, a removed row or a late response must then not take. */
export function focusIsHeld(page: Document = document): boolean {
  const focused = page.activeElement;
  return focused !== null && focused !== page.body && !focused.hasAttribute(KEPT_FOCUS);
}
