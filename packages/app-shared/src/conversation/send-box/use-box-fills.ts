import { filledWith } from '@velmora/core/conversation/send-box/box-words';
import type { StarterPromptPick } from '@velmora/core/conversation/send-box/edit-draft';
import { writeAsTyped } from '@velmora/core/web/keyboard/write-as-typed';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useLayoutEffect, useState } from 'react';

export interface BoxFillSources {
  /** The initial text of the box. */
  initialMessage?: string | null;
  starterPromptPick?: StarterPromptPick | null;
}

/**
 * Replaces the text of the box when one of the sources has a new one. Undo brings the former text back. A prompt that
 * was picked before the box was mounted is not new.
 */
export function useBoxFills(
  { initialMessage = null, starterPromptPick }: BoxFillSources,
  textArea: HTMLTextAreaElement | null,
  setWords: (words: string) => void,
): void {
  const pickedAt = starterPromptPick?.pickedAt;
  const [seen, setSeen] = useState({ initialMessage: null as string | null, pickedAt });
  // This is an object, so that the same text can be filled in again.
  const [fill, setFill] = useState<{ words: string } | null>(null);
  if (initialMessage !== seen.initialMessage || pickedAt !== seen.pickedAt) {
    setSeen({ initialMessage, pickedAt });
    if (starterPromptPick && pickedAt !== seen.pickedAt) setFill({ words: starterPromptPick.words });
    else if (initialMessage) setFill({ words: filledWith(initialMessage) });
  }

  const latest = useLatest({ setWords });
  useLayoutEffect(() => {
    if (!fill || !textArea) return;
    queueMicrotask(() => {
      if (!writeAsTyped(textArea, fill.words)) latest.read().setWords(fill.words);
    });
  }, [fill, textArea, latest]);
}
