import { isComposing } from '@velmora/core/web/keyboard/word-composition';

export type TextBoxElement = HTMLInputElement | HTMLTextAreaElement;

export interface TypedWords {
  /** Reports the text of the input, unless that was done already or it is an incomplete number. */
  finish(): void;
  /** Must be called when the stored text has changed. The input shows it, unless the person is typing. */
  follow(stored: string): void;
  stop(): void;
}

/**
 * Connects an input with its stored text. `save` saves typed text and returns how it will be stored. When `follow`
 * is then called with that same text, it does not overwrite what was typed since.
 */
export function keepTypedWords(box: TextBoxElement, save: (words: string) => string): TypedWords {
  let savedText = box.value;
  let storedText = box.value;
  /** The stored text, if the input does not show it yet because the person is typing. */
  let waiting: string | null = null;

  const holdsNewWords = () => box.validity.badInput || box.value !== savedText;

  const finish = () => {
    if (!holdsNewWords()) return showWaiting();
    if (box.validity.badInput) return;
    savedText = box.value;
    storedText = save(savedText);
    waiting = storedText;
  };

  const write = (stored: string) => {
    if (box.value !== stored) box.value = stored;
    storedText = stored;
    // A number input stays empty if the stored text is no number. This must not count as a change by the person.
    savedText = box.value;
  };

  const showWaiting = () => {
    if (waiting !== null) write(waiting);
    waiting = null;
  };

  const listeners = {
    change() {
      if (!isComposing()) finish();
    },
    blur: finish,
    compositionend() {
      if (!holdsNewWords()) showWaiting();
    },
  };
  for (const [name, handle] of Object.entries(listeners)) box.addEventListener(name, handle);

  return {
    finish,
    follow(stored) {
      const isInUse = document.activeElement === box;
      const isOwn = stored === storedText;
      waiting = isInUse && (isOwn || isComposing() || holdsNewWords()) ? stored : null;
      if (waiting === null) write(stored);
    },
    stop() {
      for (const [name, handle] of Object.entries(listeners)) box.removeEventListener(name, handle);
    },
  };
}
