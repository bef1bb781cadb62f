/**
 * Whether a line would lose something if it left the page: the focus, an open box, typed words that no save has taken
 * yet, or a picture that is being uploaded.
 */
export const isLineInUse = (line: Element): boolean =>
  line.contains(document.activeElement) ||
  line.querySelector(IN_USE) !== null ||
  [...line.querySelectorAll('input')].some(({ type, value }) => type !== 'checkbox' && value !== '');

const IN_USE = '[aria-expanded=true], [aria-busy=true]';

/** A box that closes gives the focus back a moment later. Until then the line that it belongs to shows no sign of use. */
export function isFocusOnItsWay(): boolean {
  const focused = document.activeElement;
  return !focused || focused === document.body || focused.closest('[data-state=closed]') !== null;
}
