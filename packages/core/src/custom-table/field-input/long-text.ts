import { cutText } from '../../cut-text';

/** The browser lays out all of a text at once, so one of a megabyte would hold the page for seconds. */
const MOST_DRAWN_CHARACTERS = 20_000;

/** The start of a text that is only read. */
export const drawnText = (text: string): string => cutText(text, MOST_DRAWN_CHARACTERS, '…');

/** Whether a text may stand in a box. One that was cut would be saved without its end. */
export const fitsInBox = (text: string): boolean => text.length <= MOST_DRAWN_CHARACTERS;
