import { withWordsAtCaret, type WordsWithCaret } from '@velmora/core/conversation/send-box/box-words';
import { afterComposition } from '@velmora/core/web/keyboard/word-composition';
import { writeAsTyped } from '@velmora/core/web/keyboard/write-as-typed';
import type { Press } from '@velmora/core/web/press/at-press';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useLayoutEffect, useMemo, useState } from 'react';

/** The functions with which a control, such as the microphone, writes into the box. */
export interface SendBoxWords {
  /** The box gets the focus, unless the person has gone on to something else since `press`. */
  placeWords(words: string, press: Press): void;
}

export interface WordsAtCaret extends SendBoxWords {
  /**
   * Replaces the whole text, which the person can undo. Afterwards, the box has the focus and the caret is at the given
   * position. Must not be called while React draws.
   */
  write(written: WordsWithCaret): void;
}

export function useWordsAtCaret(
  textArea: HTMLTextAreaElement | null,
  words: string,
  setWords: (words: string) => void,
): WordsAtCaret {
  // This is an object, so that the same position can be set again.
  const [wanted, setWanted] = useState<{ caret: number } | null>(null);
  const latest = useLatest({ textArea, words });

  useLayoutEffect(() => {
    if (wanted) textArea?.setSelectionRange(wanted.caret, wanted.caret);
  }, [textArea, wanted]);

  return useMemo(() => {
    const write = ({ text, caret }: WordsWithCaret, takesFocus: boolean) => {
      const { textArea: area } = latest.read();
      if (area && takesFocus && writeAsTyped(area, text)) return area.setSelectionRange(caret, caret);
      setWords(text);
      setWanted({ caret });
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
            press.isStillWaiting() || area === document.activeElement,
          );
        });
      },
    };
  }, [latest, setWords]);
}
