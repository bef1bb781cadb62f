/** For each window that is heard: whether its last press was a key. */
const KEY_PRESSED_LAST = new WeakMap<Window, boolean>();

/**
 * Hears every press of the page's window from now on, before any handler on the page can stop it.
 * Until the first one, the pointer counts as pressed last.
 */
export function hearPresses(page: Document): void {
  const heard = page.defaultView;
  if (!heard || KEY_PRESSED_LAST.has(heard)) return;
  KEY_PRESSED_LAST.set(heard, false);
  // oxlint-disable-next-line velmora/page-keys -- It only notes the press, in whichever window.
  heard.addEventListener('keydown', () => KEY_PRESSED_LAST.set(heard, true), true);
  heard.addEventListener('pointerdown', () => KEY_PRESSED_LAST.set(heard, false), true);
}

export function wasKeyPressedLast(page: Document): boolean {
  return page.defaultView !== null && KEY_PRESSED_LAST.get(page.defaultView) === true;
}
