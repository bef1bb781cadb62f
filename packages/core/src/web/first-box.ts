import { isWritingAhead, takeWordsAhead } from './write-ahead';

/**
 * Fields that do not get the focus when a screen or a dialog opens: those without typed text, those that would open a
 * list over the other fields, and those that save while the person types.
 */
const NO_FIRST_BOX =
  ':disabled, [readonly], [role=combobox], [data-opens-list] *, [data-saves-itself], [inert] *, [type=checkbox], [type=radio], [type=file], [type=range], [type=color], [type=hidden]';
const FIRST_BOX = `:is(textarea, input, [contenteditable=true]):not(${NO_FIRST_BOX})`;

export const isTextBox = (element: Element | null): boolean => element?.matches(FIRST_BOX) ?? false;

/** Whether a text box has the focus. */
export const isWriting = (): boolean => isTextBox(document.activeElement);

export const textBoxesIn = (place: Element | null): HTMLElement[] => [
  ...(place?.querySelectorAll<HTMLElement>(FIRST_BOX) ?? []),
];

/** Returns the first text box in which the person can write. */
export const firstBoxIn = (place: Element | null): HTMLElement | null =>
  textBoxesIn(place).find((box) => box.checkVisibility({ visibilityProperty: true })) ?? null;

/**
 * Puts the caret at the end of the box, and adds what the person typed before the box was there (see `writeAhead`). If
 * that ends with Enter, the box gets this key too, so that a message is sent.
 */
export function writeIn(box: HTMLElement): void {
  const isLine = box.matches('input, [data-one-line]');
  const hasWords = takeWordsAhead(null, (words, _caret, endsWithEnter) => {
    focusEnd(box);
    const end = isLine ? words.indexOf('\n') : endsWithEnter ? words.search(/\n$/) : -1;
    insert(end < 0 ? words : words.slice(0, end));
    if (end < 0) return;
    // If this is called during a render, React puts the old text back into the box until that render has ended. With an
    // earlier Enter, the old text would be saved, such as the name of a copied workflow.
    queueMicrotask(() => {
      const enter = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true });
      const isText = box.dispatchEvent(enter) && !isLine;
      // The Enter may have led to the next box, such as from the title of a document to its body.
      insert(words.slice(isText ? end : end + 1));
    });
  });
  if (!hasWords) focusEnd(box);
}

/**
 * Use this as the `ref` of the first text box in a dialog or on the screen of a new item, if the box only appears once
 * its data is read. Until then, the dialog itself has the focus.
 */
export function writeInOnceDrawn(box: HTMLElement | null): void {
  const dialog = box?.closest('[role=dialog]');
  if (box && (isWritingAhead() || (dialog && dialog === document.activeElement))) writeIn(box);
}

function focusEnd(box: HTMLElement): void {
  // Only a box for plain text has a caret that can be moved. This comes first, because the box may select its text when
  // it gets the focus.
  if (box instanceof HTMLTextAreaElement || (box instanceof HTMLInputElement && box.selectionEnd !== null))
    box.setSelectionRange(box.value.length, box.value.length);
  box.focus({ preventScroll: true });
}

const insert = (words: string) => words && document.execCommand('insertText', false, words);
