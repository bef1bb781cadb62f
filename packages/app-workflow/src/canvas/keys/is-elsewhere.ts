/** Where a person types. A code box is one as a whole, also when it can only be read. */
const TYPING_IN = 'input, textarea, select, [contenteditable]:not([contenteditable="false"]), .cm-editor';

/** A small one, such as that of the person's own menu, covers nothing, but what is pressed in it is for it. */
const PANEL = '[role="dialog"]';

/** Whether an event belongs to a typing box or to a panel, and not to the canvas. */
export const isElsewhere = (target: EventTarget | null, typingIn = TYPING_IN): boolean =>
  target instanceof Element && target.closest(`${typingIn}, ${PANEL}`) !== null;

/** Whether words on the page are selected. A copy is then meant for them. A double click can leave an empty selection. */
export const hasSelectedText = (): boolean => (document.getSelection()?.toString() ?? '').trim() !== '';
