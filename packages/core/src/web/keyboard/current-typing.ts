import { fireFocusedChange } from './fire-focused-change';
import { isImeKey } from './ime-key';
import { listenToPageKeys } from './page-keys';

/**
 * Fields whose text need not be saved: those for a search, those that cannot be changed, and those marked as
 * `data-saves-itself`, which send their text while the person types.
 */
const NO_WORDS = '[type=search], [enterkeyhint=search], [role=combobox], [readonly], [data-saves-itself]';

export const WORD_BOX = `:is(textarea, input, [contenteditable=true]):not(${NO_WORDS}, [type=checkbox], [type=radio], [type=file], [type=range], [type=color])`;

export const wordsIn = (box: Element): string =>
  (box instanceof HTMLInputElement || box instanceof HTMLTextAreaElement ? box.value : box.textContent) ?? '';

/** The text of a box as it may be shown elsewhere. Empty for a password or a token. */
export const wordsToOffer = (box: Element): string =>
  box.matches('[type=password], [data-secret]') ? '' : wordsIn(box);

const END_KEYS = new Set(['Enter', 'Escape']);

/** Controls that neither save nor close the dialog they are in. */
const FIELD =
  'input, textarea, label, [contenteditable=true], [role=tab], [role=radio], [role=checkbox], [aria-pressed]';

/**
 * The text box in which the person is typing. Null after Enter, Escape and `endTyping`, and after a press on anything
 * but this box and the fields of the same dialog, such as on the button that saves.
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
  if (box.matches(WORD_BOX)) fireFocusedChange();
  box.dispatchEvent(new FocusEvent('focusout', { bubbles: true }));
}

/** Must be called once for each page. */
export function followTyping(): void {
  function followUse({ type, target }: Event): void {
    if (!(target instanceof Element)) return;
    const typedInto = type === 'input' ? target.closest(WORD_BOX) : null;
    const isFieldBeside = current?.closest('[role=dialog]')?.contains(target.closest(FIELD));
    if (typedInto || !(isFieldBeside || current?.contains(target))) current = typedInto;
  }
  // A button may also be pressed with the space bar, which causes only a click.
  for (const type of ['input', 'pointerdown', 'click']) document.addEventListener(type, followUse, true);
  listenToPageKeys(
    'keydown',
    (event) => {
      if (!isImeKey(event) && END_KEYS.has(event.key)) current = null;
    },
    { within: 'everywhere', capture: true },
  );
}
