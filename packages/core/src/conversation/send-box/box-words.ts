/** The text of a send box, and the position of its caret. */
export interface WordsWithCaret {
  text: string;
  caret: number;
}

/** Replaces the text from `start` to `end` with `words`. */
export function withWordsAtCaret(text: string, start: number, end: number, words: string): WordsWithCaret {
  return { text: text.slice(0, start) + words + text.slice(end), caret: start + words.length };
}

/**
 * Puts the text of a failed message back, before what was typed since. `earlier` is the text of a message that failed
 * before it, and stays first if it is still in the box.
 */
export function withReturned(typed: string, returned: string, earlier = ''): string {
  const since = earlier ? withoutReturned(typed, earlier) : null;
  return (since === null ? [returned, typed] : [earlier, returned, since]).filter(Boolean).join('\n');
}

/** Removes a text that was put back. Returns null if the person has changed it. */
export function withoutReturned(typed: string, returned: string): string | null {
  if (returned === '') return typed;
  if (typed === returned) return '';
  return typed.startsWith(`${returned}\n`) ? typed.slice(returned.length + 1) : null;
}

/** An initial message ends with a space, so that the person can continue typing. */
export function filledWith(initialMessage: string): string {
  return /\s$/.test(initialMessage) ? initialMessage : `${initialMessage} `;
}
