import { isWordUnderWay, onWordChange } from '@velmora/core/web/keyboard/word-under-way';
import { useState, useSyncExternalStore } from 'react';

/**
 * The words of a search box, for a list that they narrow at once. While an input method composes a word, they stay what
 * they were before it: nothing matches half a word, so the list would be empty at every Chinese character.
 */
export function useWholeWords(words: string): string {
  const isUnderWay = useSyncExternalStore(onWordChange, isWordUnderWay);
  const [whole, setWhole] = useState(words);
  if (isUnderWay) return whole;
  if (whole !== words) setWhole(words);
  return words;
}
