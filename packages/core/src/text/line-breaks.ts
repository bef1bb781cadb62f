const OTHER_BREAKS = /\r\n?|[\v\f\u0085\u2028\u2029]/g;

/**
 * Replaces each kind of line break in a text from outside with a line feed. Office programs write some as a vertical
 * tab, which the browser would draw as a crossed box.
 */
export const withLineFeeds = (text: string): string => text.replace(OTHER_BREAKS, '\n');
