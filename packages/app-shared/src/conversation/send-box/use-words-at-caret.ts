import { withWordsAtCaret, type WordsWithCaret } from '@velmora/core/conversation/send-box/box-words';
import { afterWord } from '@velmora/core/web/keyboard/word-under-way';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useLayoutEffect, useMemo, useState } from 'react';

/** How a control, such as the microphone, writes into the box. */
export interface SendBoxWords {
  placeWords(words: string): void;
}

export interface WordsAtCaret extends SendBoxWords {
  /** Replaces the whole text. Once it is drawn, the box takes the focus with the caret where it was asked. */
  write(written: WordsWithCaret): void;
}

export function useWordsAtCaret(
  textArea: HTMLTextAreaElement | null,
  words: string,
  setWords: (words: string) => void,
): WordsAtCaret {
  // An object, so that the same position is set again.
  const [wanted, setWanted] = useState<{ caret: number } | null>(null);
  const latest = useLatest({ textArea, words });

  useLayoutEffect(() => {
    if (!textArea || !wanted) return;
    textArea.setSelectionRange(wanted.caret, wanted.caret);
    textArea.focus();
  }, [textArea, wanted]);

  return useMemo(() => {
    const write = ({ text, caret }: WordsWithCaret) => {
      setWords(text);
      setWanted({ caret });
    };
    return {
      write,
      placeWords(placed) {
        afterWord(() => {
          const { textArea: area, words } = latest.read();
          const text = area?.value ?? words;
          write(
            withWordsAtCaret(
              text,
              area?.selectionStart ?? text.length,
              area?.selectionEnd ?? text.length,
              placed,
            ),
          );
        });
      },
    };
  }, [latest, setWords]);
}
