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
 * can take, until the value becomes another one.
 */
export function useNumberDraft(value: number): NumberDraft {
  const [draft, setDraft] = useState(String(value));
  const [seen, setSeen] = useState(value);
  if (value !== seen) {
    setSeen(value);
    // Words that say the same, such as "0200", are not written over: the caret would jump to their end.
    if (leadingNumberOf(draft) !== value) setDraft(String(value));
  }
  return { draft, setDraft, reset: () => setDraft(String(value)) };
}
