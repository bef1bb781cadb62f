import { boxOfTyping, WORD_BOX, wordsIn, wordsToOffer } from './current-typing';

/**
 * Controls that show another part of a dialog. Text that was typed in the hidden part is still unsaved, although its box
 * is no longer on the page.
 */
const PART_SWITCH = '[role=tab], [role=radio], [type=radio]';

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

  const boxOf = ({ target }: Event) => (target instanceof Element ? target.closest(WORD_BOX) : null);
  const note = (event: Event) => {
    const box = boxOf(event);
    if (box && !typedInto.has(box)) firstTexts.set(box, wordsIn(box));
  };
  const handleInput = (event: Event) => {
    const box = boxOf(event);
    if (box) typedInto.add(box);
  };

  const handleChoice = ({ target }: Event) => {
    if (!(target instanceof Element)) return;
    const mayHide = target.closest(PART_SWITCH) !== null;
    // A box that is still there at the next press was not hidden by the choice.
    for (const box of unsaved()) if (box.isConnected) inHiddenParts[mayHide ? 'add' : 'delete'](box);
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

  const unsaved = () =>
    [...typedInto].filter(
      (box) => (box.isConnected || inHiddenParts.has(box)) && wordsIn(box) !== (firstTexts.get(box) ?? ''),
    );
  return {
    areUnsaved: () => unsaved().length > 0,
    interruptedText() {
      const box = boxOfTyping();
      if (!box || !typedInto.has(box)) return '';
      return unsaved().map(wordsToOffer).filter(Boolean).join('\n');
    },
    stop: () => listening.abort(),
  };
}
