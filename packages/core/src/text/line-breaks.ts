const OTHER_BREAKS = /\r\n?|[\v\f\u0085\u2028\u2029]/g;

/**
 * A text from outside with a line feed for each of its line breaks. Office programs write a vertical tab for a soft one,
 * which the browser would draw as a crossed box.
 */
export const withLineFeeds = (text: string): string => text.replace(OTHER_BREAKS, '\n');
