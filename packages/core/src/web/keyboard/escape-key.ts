import { isImeKey } from './ime-key';

/**
 * Handles Escape before the dialogs do, so that only the small box on top of one closes. Use it in a capture listener
 * on the window.
 */
export function escapeCapture(
  event: KeyboardEvent,
  onEscape: (event: KeyboardEvent) => void,
  isActive?: () => boolean,
): void {
  if (event.key !== 'Escape' || isActive?.() === false) return;
  if (stopImeEscape(event)) return;
  event.preventDefault();
  event.stopPropagation();
  onEscape(event);
}

/** Whether Escape may close something: no other handler has used it, and it does not belong to an input method. */
export function isFreeEscape(event: KeyboardEvent): boolean {
  return event.key === 'Escape' && !event.defaultPrevented && !isImeKey(event);
}

/**
 * Keeps an Escape that closes the suggestions of an input method away from other listeners. Returns whether it was one.
 * Its default action is not prevented, so the input method still receives it.
 */
export function stopImeEscape(event: KeyboardEvent): boolean {
  if (event.key !== 'Escape' || !isImeKey(event)) return false;
  event.stopPropagation();
  return true;
}
