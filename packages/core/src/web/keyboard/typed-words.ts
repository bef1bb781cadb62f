import { isImeKey } from './ime-key';
import { listenToPageKeys } from './page-keys';

/**
 * Fields whose text need not be saved: search fields, and those marked as `data-saves-itself`, which send their text
 * while the person types.
 */
const NO_WORDS = '[type=search], [enterkeyhint=search], [role=combobox], [readonly], [data-saves-itself]';

const END_KEYS = new Set(['Enter', 'Escape']);

const WORD_BOX = `:is(textarea, input, [contenteditable=true]):not(${NO_WORDS}, [type=checkbox], [type=radio], [type=file], [type=range], [type=color])`;

/**
 * Controls that show another part of a dialog. Text that was typed in the hidden part is still unsaved, although its box
 * is no longer on the page.
 */
const PART_SWITCH = '[role=tab], [role=radio], [type=radio]';

const wordsIn = (box: Element): string =>
  (box instanceof HTMLInputElement || box instanceof HTMLTextAreaElement ? box.value : box.textContent) ?? '';

export interface TypedWords {
  /** Whether a text box has another text than at first. */
  areUnsaved(): boolean;
  /**
   * The unsaved text, if the boxes disappear while the person is typing. Empty if they have pressed something since, such
   * as the button that saves: then they closed the form themselves.
   */
  interruptedText(): string;
  stop(): void;
}

/** Observes what a person types within `root`. The form itself need not do anything. */
export function watchTypedWords(root: HTMLElement): TypedWords {
  const firstTexts = new Map<Element, string>();
  const typedInto = new Set<Element>();
  const inHiddenParts = new Set<Element>();
  let isTyping = false;

  const boxOf = ({ target }: Event) => (target instanceof Element ? target.closest(WORD_BOX) : null);
  const note = (event: Event) => {
    const box = boxOf(event);
    if (box && !typedInto.has(box)) firstTexts.set(box, wordsIn(box));
  };
  const handleInput = (event: Event) => {
    const box = boxOf(event);
    if (!box) return;
    typedInto.add(box);
    isTyping = true;
  };
  const handlePress = (event: Event) => {
    const goesOnTyping = event instanceof KeyboardEvent && (isImeKey(event) || !END_KEYS.has(event.key));
    if (!goesOnTyping) isTyping = false;
  };

  const handleChoice = ({ target }: Event) => {
    if (target instanceof Element && target.closest(PART_SWITCH))
      unsaved().forEach((box) => inHiddenParts.add(box));
  };

  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  // A text box with `autoFocus` already has the focus before these listeners are added.
  const focused = document.activeElement;
  if (focused && root.contains(focused) && focused.matches(WORD_BOX))
    firstTexts.set(focused, wordsIn(focused));
  root.addEventListener('focusin', note, options);
  root.addEventListener('beforeinput', note, options);
  root.addEventListener('input', handleInput, options);
  root.addEventListener('pointerdown', handleChoice, options);
  root.addEventListener('focusin', handleChoice, options);
  document.addEventListener('pointerdown', handlePress, options);
  listenToPageKeys('keydown', handlePress, { ...options, within: () => root });

  const unsaved = () =>
    [...typedInto].filter(
      (box) => (box.isConnected || inHiddenParts.has(box)) && wordsIn(box) !== (firstTexts.get(box) ?? ''),
    );
  return {
    areUnsaved: () => unsaved().length > 0,
    interruptedText() {
      const shown = unsaved().filter((box) => !box.matches('[type=password]'));
      return isTyping ? shown.map(wordsIn).join('\n') : '';
    },
    stop: () => listening.abort(),
  };
}
