/** A send box's text, and where its caret is to stand. */
export interface WordsWithCaret {
  text: string;
  caret: number;
}

/** Puts `words` in place of the stretch from `start` to `end`. */
export function withWordsAtCaret(text: string, start: number, end: number, words: string): WordsWithCaret {
  return { text: text.slice(0, start) + words + text.slice(end), caret: start + words.length };
}

/** An initial message ends in a space, so that the person can write straight on. */
export function filledWith(initialMessage: string): string {
  return /\s$/.test(initialMessage) ? initialMessage : `${initialMessage} `;
}
