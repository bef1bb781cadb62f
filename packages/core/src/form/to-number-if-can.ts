import { exactNumber } from './exact-number';

/**
 * The number in a typed text, or the text itself if it is not a number. "1." becomes 1, and an empty text stays empty.
 */
export const toNumberIfCan = (text: string): string | number => exactNumber(text) ?? text;
