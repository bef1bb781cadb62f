/**
 * Returns whether a line would lose something if it were unmounted: the focus, an open input, unsaved text, or a
 * picture that is being uploaded.
 */
export const isLineInUse = (line: Element): boolean =>
  line.contains(document.activeElement) ||
  line.querySelector(IN_USE) !== null ||
  [...line.querySelectorAll('input')].some(({ type, value }) => type !== 'checkbox' && value !== '');

const IN_USE = '[aria-expanded=true], [aria-busy=true]';

/** An input that closes returns the focus a moment later. Until then, nothing else shows that its line is in use. */
export function isFocusOnItsWay(): boolean {
  const focused = document.activeElement;
  return !focused || focused === document.body || focused.closest('[data-state=closed]') !== null;
}
