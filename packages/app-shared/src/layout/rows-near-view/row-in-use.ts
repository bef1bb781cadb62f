/**
 * Returns whether a row or cell would lose something if it were unmounted: the focus, an open input, unsaved text, or a
 * picture that is being uploaded.
 */
export const isInUse = (part: Element): boolean =>
  part.contains(document.activeElement) ||
  part.querySelector(IN_USE) !== null ||
  [...part.querySelectorAll('input')].some(({ type, value }) => type !== 'checkbox' && value !== '');

const IN_USE = '[aria-expanded=true], [aria-busy=true]';

/** Whether the selected text begins or ends in this row. Unmounting it would end the selection. */
export function endsSelection(row: Element): boolean {
  const selection = getSelection();
  if (!selection || selection.isCollapsed) return false;
  return row.contains(selection.anchorNode) || row.contains(selection.focusNode);
}

/** An input that closes returns the focus a moment later. Until then, nothing else shows that its row is in use. */
export function isFocusOnItsWay(): boolean {
  const focused = document.activeElement;
  return !focused || focused === document.body || focused.closest('[data-state=closed]') !== null;
}
