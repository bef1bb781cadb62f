const wordsOf = (value: unknown) => (typeof value === 'string' ? value.trim() : '');

/**
 * Whether the site has stored this text. Some lists of the site keep the blanks at the ends of a name, and others remove
 * them.
 */
export const isSameText = (stored: unknown, sent: unknown): boolean => wordsOf(stored) === wordsOf(sent);
