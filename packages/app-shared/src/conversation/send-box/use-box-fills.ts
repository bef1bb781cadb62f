import { filledWith } from '@velmora/core/conversation/send-box/box-words';
import type { StarterPromptPick } from '@velmora/core/conversation/send-box/edit-draft';
import { useLayoutEffect, useState } from 'react';
import type { WordsAtCaret } from './use-words-at-caret';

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
  write: WordsAtCaret['write'],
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

  useLayoutEffect(() => {
    if (fill && textArea) queueMicrotask(() => write({ text: fill.words, caret: fill.words.length }));
  }, [fill, textArea, write]);
}
