/**
 * A list that was read again has new buttons, and a card that moved is a new one. The same `data-focus-key` marks the
 * same one. Null if it has left the page.
 */
export function asDrawnNow(element: HTMLElement): HTMLElement | null {
  if (element.isConnected) return element;
  const key = element.dataset.focusKey;
  return key ? element.ownerDocument.querySelector(`[data-focus-key="${CSS.escape(key)}"]`) : null;
}
