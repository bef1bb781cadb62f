/** For each observed window, whether the last input was a key. Otherwise it was a click. */
const KEY_PRESSED_LAST = new WeakMap<Window, boolean>();

/**
 * Starts to observe the keys and clicks of the page's window. Until the first one, a click counts as the last input.
 */
export function observeLastInput(page: Document): void {
  const heard = page.defaultView;
  if (!heard || KEY_PRESSED_LAST.has(heard)) return;
  KEY_PRESSED_LAST.set(heard, false);
  // oxlint-disable-next-line velmora/page-keys -- It only records that a key was pressed.
  heard.addEventListener('keydown', () => KEY_PRESSED_LAST.set(heard, true), true);
  heard.addEventListener('pointerdown', () => KEY_PRESSED_LAST.set(heard, false), true);
}

export function wasKeyPressedLast(page: Document): boolean {
  return page.defaultView !== null && KEY_PRESSED_LAST.get(page.defaultView) === true;
}
