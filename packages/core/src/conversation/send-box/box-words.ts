/** A send box's text, and where its caret is to stand. */
export interface WordsWithCaret {
  text: string;
  caret: number;
}

/** Puts `words` in place of the stretch from `start` to `end`. */
export function withWordsAtCaret(text: string, start: number, end: number, words: string): WordsWithCaret {
  return { text: text.slice(0, start) + words + text.slice(end), caret: start + words.length };
}

/**
 * Puts the words of a failed message in front of what was typed since, but after those of an earlier one that still
 * stand there.
 */
export function withReturned(typed: string, returned: string, earlier = ''): string {
  const since = earlier ? withoutReturned(typed, earlier) : null;
  return (since === null ? [returned, typed] : [earlier, returned, since]).filter(Boolean).join('\n');
}

/** Takes returned words out again, or returns null when the person has changed them. */
export function withoutReturned(typed: string, returned: string): string | null {
  if (returned === '') return typed;
  if (typed === returned) return '';
  return typed.startsWith(`${returned}\n`) ? typed.slice(returned.length + 1) : null;
}

/** An initial message ends in a space, so that the person can write straight on. */
export function filledWith(initialMessage: string): string {
  return /\s$/.test(initialMessage) ? initialMessage : `${initialMessage} `;
}
