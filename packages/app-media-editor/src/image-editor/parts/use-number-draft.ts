import { leadingNumberOf } from '@velmora/core/media-editor/image-editor/canvas-size';
import { useState } from 'react';

export interface NumberDraft {
  /** What stands in the box. */
  draft: string;
  setDraft(words: string): void;
  /** Puts the value back into the box. */
  reset(): void;
}

/**
 * The words of a number box. They stay as they were typed, also while they are on the way to a number that the value
 * can take, until the value becomes another one. Without a value, the box is empty.
 */
export function useNumberDraft(value: number | null): NumberDraft {
  const words = String(value ?? '');
  const [draft, setDraft] = useState(words);
  const [seen, setSeen] = useState(value);
  if (value !== seen) {
    setSeen(value);
    // Words that say the same, such as "0200" or none for 0, are not written over: the caret would jump to their end.
    if (value === null || (leadingNumberOf(draft) ?? 0) !== value) setDraft(words);
  }
  return { draft, setDraft, reset: () => setDraft(words) };
}
