import { withWordsAtCaret, type WordsWithCaret } from '@velmora/core/conversation/send-box/box-words';
import { afterComposition } from '@velmora/core/web/keyboard/word-composition';
import type { Press } from '@velmora/core/web/press/at-press';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useLayoutEffect, useMemo, useState } from 'react';

/** The functions with which a control, such as the microphone, writes into the box. */
export interface SendBoxWords {
  /** The box gets the focus, unless the person has gone on to something else since `press`. */
  placeWords(words: string, press: Press): void;
}

export interface WordsAtCaret extends SendBoxWords {
  /** Replaces the whole text. Afterwards, the box has the focus and the caret is at the given position. */
  write(written: WordsWithCaret): void;
}

export function useWordsAtCaret(
  textArea: HTMLTextAreaElement | null,
  words: string,
  setWords: (words: string) => void,
): WordsAtCaret {
  // This is an object, so that the same position can be set again.
  const [wanted, setWanted] = useState<{ caret: number; takesFocus: boolean } | null>(null);
  const latest = useLatest({ textArea, words });

  useLayoutEffect(() => {
    if (!textArea || !wanted) return;
    textArea.setSelectionRange(wanted.caret, wanted.caret);
    if (wanted.takesFocus) textArea.focus();
  }, [textArea, wanted]);

  return useMemo(() => {
    const write = ({ text, caret }: WordsWithCaret, takesFocus: boolean) => {
      setWords(text);
      setWanted({ caret, takesFocus });
    };
    return {
      write: (written) => write(written, true),
      placeWords(placed, press) {
        afterComposition(() => {
          const { textArea: area, words } = latest.read();
          const text = area?.value ?? words;
          write(
            withWordsAtCaret(
              text,
              area?.selectionStart ?? text.length,
              area?.selectionEnd ?? text.length,
              placed,
            ),
            press.isStillWaiting(),
          );
        });
      },
    };
  }, [latest, setWords]);
}
