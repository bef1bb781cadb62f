import { cutText } from '@velmora/core/text/cut-text';

/** The most characters of a snapshot and of a page's text. */
export const MOST_PAGE_CHARACTERS = 50_000;

export const cutPageText = (text: string, most = MOST_PAGE_CHARACTERS) => cutText(text, most, '… (cut)');
