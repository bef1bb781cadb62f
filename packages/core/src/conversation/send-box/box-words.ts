/** The text of a send box, and the position of its caret. */
export interface WordsWithCaret {
  text: string;
  caret: number;
}

/** Replaces the text from `start` to `end` with `words`. */
export function withWordsAtCaret(text: string, start: number, end: number, words: string): WordsWithCaret {
  return { text: text.slice(0, start) + words + text.slice(end), caret: start + words.length };
}

/** An initial message ends with a space, so that the person can continue typing. */
export function filledWith(initialMessage: string): string {
  return /\s$/.test(initialMessage) ? initialMessage : `${initialMessage} `;
}
