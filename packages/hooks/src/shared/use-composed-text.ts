import { isComposing, onCompositionChange } from '@velmora/core/web/keyboard/word-composition';
import { useState, useSyncExternalStore } from 'react';

/**
 * Returns the text of a search input for filtering a list. While an input method is composing a word, the text stays as
 * it was before, because an unfinished Chinese word would match nothing and the list would be empty.
 */
export function useComposedText(words: string): string {
  const isUnderWay = useSyncExternalStore(onCompositionChange, isComposing);
  const [whole, setWhole] = useState(words);
  if (isUnderWay) return whole;
  if (whole !== words) setWhole(words);
  return words;
}
