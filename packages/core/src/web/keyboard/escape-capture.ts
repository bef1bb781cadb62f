import { isImeKey } from './ime-key';

/**
 * Claims an Escape before the dialogs hear it, so that the small box on top of one closes alone. Meant for a
 * listener on the window in the capture phase.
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

/** Whether an Escape may close what is open: no box on top has taken it, and no input method needs it. */
export function isFreeEscape(event: KeyboardEvent): boolean {
  return event.key === 'Escape' && !event.defaultPrevented && !isImeKey(event);
}

/**
 * Keeps an Escape that closes the candidate list of an input method from everything further down, and answers
 * whether it was one. Its default stays, so the input method has it.
 */
export function stopImeEscape(event: KeyboardEvent): boolean {
  if (event.key !== 'Escape' || !isImeKey(event)) return false;
  event.stopPropagation();
  return true;
}
