import { leadingNumberOf } from '@velmora/core/media-editor/image-editor/canvas-size';
import { useState } from 'react';

export interface NumberDraft {
  /** The text of the input. */
  draft: string;
  setDraft(words: string): void;
  /** Shows the value in the input again. */
  reset(): void;
}

/**
 * The text of a number input. Typed text is kept, even while it is incomplete, until the value changes to another
 * number. If there is no value, the input is empty.
 */
export function useNumberDraft(value: number | null): NumberDraft {
  const words = String(value ?? '');
  const [draft, setDraft] = useState(words);
  const [seen, setSeen] = useState(value);
  if (value !== seen) {
    setSeen(value);
    // Text with the same value, such as "0200", or no text for 0, is not replaced, because the caret would jump to its
    // end.
    if (value === null || (leadingNumberOf(draft) ?? 0) !== value) setDraft(words);
  }
  return { draft, setDraft, reset: () => setDraft(words) };
}
