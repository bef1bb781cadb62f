// A multipart form ends each line with CR LF.
const wordsOf = (value: unknown) => (typeof value === 'string' ? value.replaceAll('\r\n', '\n').trim() : '');

/**
 * Whether the site has stored this text. Some lists of the site keep the blanks at the ends of a text and the line ends of its
 * form, and others do not.
 */
export const isSameText = (stored: unknown, sent: unknown): boolean => wordsOf(stored) === wordsOf(sent);
