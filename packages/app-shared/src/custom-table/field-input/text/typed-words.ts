import { isWordUnderWay } from '@velmora/core/web/keyboard/word-under-way';

export type TextBoxElement = HTMLInputElement | HTMLTextAreaElement;

export interface TypedWords {
  /** Hands out what stands in the box, unless it is handed out already or is half of a number. */
  finish(): void;
  /** The stored text has changed. The box shows it, unless somebody is typing in it. */
  follow(stored: string): void;
  stop(): void;
}

/**
 * Keeps the words of one box while they are typed. `handOut` hands them to the owner and returns the text that will be
 * stored for them. When `follow` brings that same text, it does not overwrite what was typed since.
 */
export function keepTypedWords(box: TextBoxElement, handOut: (words: string) => string): TypedWords {
  let handed = box.value;
  let answer = box.value;
  /** Somebody else's text, while the person is typing one of their own. */
  let waiting: string | null = null;

  const holdsNewWords = () => box.validity.badInput || box.value !== handed;

  const finish = () => {
    if (!holdsNewWords()) return showWaiting();
    if (box.validity.badInput) return;
    waiting = null;
    handed = box.value;
    answer = handOut(handed);
  };

  const write = (stored: string) => {
    if (box.value !== stored) box.value = stored;
    answer = stored;
    // A number box stays empty for a text that is no number. That must not count as something that was typed.
    handed = box.value;
  };

  const showWaiting = () => {
    if (waiting !== null) write(waiting);
    waiting = null;
  };

  const listeners = {
    change() {
      if (!isWordUnderWay()) finish();
    },
    blur: finish,
    compositionend() {
      if (!holdsNewWords()) showWaiting();
    },
  };
  for (const [name, hear] of Object.entries(listeners)) box.addEventListener(name, hear);

  return {
    finish,
    follow(stored) {
      const isInUse = document.activeElement === box;
      waiting = null;
      if (isInUse && stored === answer) return;
      if (isInUse && (isWordUnderWay() || holdsNewWords())) waiting = stored;
      else write(stored);
    },
    stop() {
      for (const [name, hear] of Object.entries(listeners)) box.removeEventListener(name, hear);
    },
  };
}
