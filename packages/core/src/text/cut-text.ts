import { atFirstUse } from '../value/at-first-use';

const characters = atFirstUse(() => new Intl.Segmenter('zh-TW', { granularity: 'grapheme' }));

/**
 * The start of `text`, at most `maxLength` UTF-16 code units long. A character that the cut would split
 * (an emoji, a flag) is left out whole. `ellipsis` is added only when something was cut.
 */
export function cutText(text: string, maxLength: number, ellipsis = ''): string {
  if (text.length <= maxLength) return text;
  // The segmenter reads all the text that it is given, which takes a second for ten megabytes. Two code units more than
  // `maxLength` are enough to see whether the cut would split a character.
  const start = text.slice(0, maxLength + 2);
  const end = characters().segment(start).containing(maxLength)?.index ?? 0;
  return text.slice(0, end) + ellipsis;
}

/** In UTF-16 code units. The browser lays out the whole text at once, even if little of it is in view. */
export const LONGEST_DRAWN = 100_000;

const CUT_HERE = '…\n（太長，這裡只顯示前面一部分）';

/** The start of a long text, with a note that there is more. Use it for texts by which a person decides. */
export const drawnStart = (text: string): string => cutText(text, LONGEST_DRAWN, CUT_HERE);

export const isDrawnWhole = (text: string) => !text.endsWith(CUT_HERE);

/** The first character as a reader sees it, however many code units it takes. */
export function firstCharacterOf(text: string): string {
  return characters().segment(text).containing(0)?.segment ?? '';
}
