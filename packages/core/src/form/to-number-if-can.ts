import { exactNumber } from './exact-number';

/** The number that a typed text stands for, or the text itself: "1." is 1, an empty box is no 0. */
export const toNumberIfCan = (text: string): string | number => exactNumber(text) ?? text;
