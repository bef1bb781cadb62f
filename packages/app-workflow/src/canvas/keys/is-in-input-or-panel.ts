/** Elements in which a person types. A code editor counts as a whole, even if it is read-only. */
const TYPING_IN = 'input, textarea, select, [contenteditable]:not([contenteditable="false"]), .cm-editor';

/**
 * A small panel, such as the person's own menu, does not cover the canvas, but keys pressed in it are not for the
 * canvas.
 */
const PANEL = '[role="dialog"]';

/** Returns whether an event belongs to an input or a panel, and not to the canvas. */
export const isInInputOrPanel = (target: EventTarget | null, typingIn = TYPING_IN): boolean =>
  target instanceof Element && target.closest(`${typingIn}, ${PANEL}`) !== null;

/**
 * Returns whether text on the page is selected, which is then what the person wants to copy. A double-click can leave
 * an empty selection.
 */
export const hasSelectedText = (): boolean => (document.getSelection()?.toString() ?? '').trim() !== '';
