import { isImeKey } from './ime-key';
import { listenToPageKeys } from './page-keys';

/**
 * Fields whose text need not be saved: search fields, and those marked as `data-saves-itself`, which send their text
 * while the person types.
 */
const NO_WORDS = '[type=search], [enterkeyhint=search], [role=combobox], [readonly], [data-saves-itself]';

export const WORD_BOX = `:is(textarea, input, [contenteditable=true]):not(${NO_WORDS}, [type=checkbox], [type=radio], [type=file], [type=range], [type=color])`;

export const wordsIn = (box: Element): string =>
  (box instanceof HTMLInputElement || box instanceof HTMLTextAreaElement ? box.value : box.textContent) ?? '';

/** The text of a box as it may be shown elsewhere. Empty for a password or a token. */
export const wordsToOffer = (box: Element): string =>
  box.matches('[type=password], [data-secret]') ? '' : wordsIn(box);

const END_KEYS = new Set(['Enter', 'Escape']);

/**
 * The text box in which the person is typing. Null once they have pressed something else, such as the button that saves,
 * or were asked whether they want to leave.
 */
let current: Element | null = null;

export const boxOfTyping = (): Element | null => current;

/**
 * Call this while a part of the page is being removed. If that takes away the box in which the person is typing, `tell`
 * is called with its text, once for all parts that are removed together.
 */
export function ifTypingIsCutOff(tell: (text: string) => unknown): void {
  const box = current;
  queueMicrotask(() => {
    if (!box || box !== current || box.isConnected) return;
    current = null;
    tell(wordsToOffer(box));
  });
}

/**
 * Call this when the person closes a form or leaves. The focused text box saves its text as if it had lost the focus. If
 * the program closes the box, it gets no such event.
 */
export function endTyping(): void {
  current = null;
  const box = document.activeElement;
  if (!(box instanceof HTMLInputElement || box instanceof HTMLTextAreaElement)) return;
  box.dispatchEvent(new FocusEvent('focusout', { bubbles: true }));
}

/** Must be called once for each page. */
export function followTyping(): void {
  const stop = () => (current = null);
  document.addEventListener(
    'input',
    ({ target }) => (current = target instanceof Element ? target.closest(WORD_BOX) : null),
    true,
  );
  document.addEventListener('pointerdown', stop, true);
  // A button may also be pressed with the space bar.
  document.addEventListener('click', stop, true);
  listenToPageKeys('keydown', (event) => !isImeKey(event) && END_KEYS.has(event.key) && stop(), {
    within: 'everywhere',
    capture: true,
  });
}
