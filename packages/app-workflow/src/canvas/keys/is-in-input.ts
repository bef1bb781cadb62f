/** Elements in which a person types. A code editor counts as a whole, even if it is read-only. */
const INPUTS = 'input, textarea, select, [contenteditable]:not([contenteditable="false"]), .cm-editor';

/** Returns whether an event belongs to an input, and not to the canvas. */
export const isInInput = (target: EventTarget | null): boolean =>
  target instanceof Element && target.closest(INPUTS) !== null;

/**
 * Returns whether text on the page is selected, which is then what the person wants to copy. A double-click can leave
 * an empty selection.
 */
export const hasSelectedText = (): boolean => (document.getSelection()?.toString() ?? '').trim() !== '';
