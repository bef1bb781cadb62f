/**
 * The element that now has the place of `element`, because a list was read again or a card was moved. Both have the
 * same `data-focus-key`. Null if there is none.
 */
export function currentElementOf(element: HTMLElement): HTMLElement | null {
  if (element.isConnected) return element;
  const key = element.dataset.focusKey;
  return key ? element.ownerDocument.querySelector(`[data-focus-key="${CSS.escape(key)}"]`) : null;
}
