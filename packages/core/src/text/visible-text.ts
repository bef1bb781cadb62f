declare const isVisibleText: unique symbol;

/** A text in which no character is hidden. Ask for this type wherever a person decides by words from outside. */
export type VisibleText = string & { readonly [isVisibleText]: true };

/**
 * U+2800 is the braille letter without dots. It looks like a space, but the browser does not collapse several of them.
 * U+1D159 is a note without a head, and U+13441 and U+13442 are blank hieroglyphs. They have no ink either. Chromium
 * draws nothing for U+FFF9 to U+FFFC.
 */
const HIDDEN = String.raw`(?!\r\n)[[\p{Cc}\p{Zl}\p{Zp}\p{Bidi_Control}\p{Default_Ignorable_Code_Point}\u2800\uFFF9-\uFFFC\u{1D159}\u{13441}\u{13442}]--[\t\n]]`;
const ANY_HIDDEN = new RegExp(HIDDEN, 'v');

/**
 * Invisible characters that deceive nobody: those that join emoji, pick the shape of a Chinese character or separate
 * Persian letters.
 */
const HARMLESS = String.raw`\p{RGI_Emoji}|[\p{Extended_Pictographic}\p{sc=Han}]\p{VS}|[\p{sc=Arab}\p{M}][\u200C\u200D]`;

/**
 * Replaces characters that are invisible or that turn the reading direction. They can make a command or a name look
 * like another one.
 */
export function replaceHiddenCharacters(text: string, mark: (hidden: string) => string): string {
  if (!ANY_HIDDEN.test(text)) return text;
  return text.replace(new RegExp(`${HARMLESS}|(${HIDDEN})`, 'gv'), (found, hidden?: string) =>
    hidden === undefined ? found : mark(hidden),
  );
}

/** The text with a mark, such as [U+202E], in place of each character that could deceive the person who reads it. */
export const toVisibleText = (text: string): VisibleText =>
  replaceHiddenCharacters(
    text,
    (hidden) => `[U+${hidden.codePointAt(0)!.toString(16).toUpperCase().padStart(4, '0')}]`,
  ) as VisibleText;

const BLANK_LINE = /^[\p{Zs}\t\r]*$/u;
const MOST_BLANK_LINES = 2;
/** More than the indent of any line that people read. */
const LONG_BLANK = /[\p{Zs}\t]{41,}/gu;
/** No language puts so many marks on one letter. Together they are as tall as many lines, also with joiners between them. */
const TALL_MARKS = /(?:\p{M}[\u200C\u200D]*){9,}/gu;
const JOINERS = /[\u200C\u200D]/g;

/**
 * Letters that can look like Latin ones, as many Cyrillic ones do. With them, the name of a website can pass for that of
 * another one.
 */
export const LOOKALIKES = /[[\p{Lu}\p{Ll}\p{sc=Lisu}]--\p{sc=Latn}]|[ıɑɡ]/v;
/** No name of a website is longer. Without a bound, the search would fail in a text of megabytes. */
const NAMES = /[\p{L}\p{M}\p{N}.-]{1,253}/gu;
/** The last part of a website's name begins with a letter, unlike that of 4.7kΩ. */
const SITE_ENDING = /\.\p{L}[^.]+\.*$/u;

/** Puts a website's name as the network knows it (`xn--…`) behind one with lookalikes. */
function withNetworkNames(line: string): string {
  if (!LOOKALIKES.test(line)) return line;
  return line.replace(NAMES, (name) => {
    const host = SITE_ENDING.test(name) && LOOKALIKES.test(name) && URL.parse(`https://${name}`)?.hostname;
    return host && host.includes('xn--') ? `${name}（${host}）` : name;
  });
}

/**
 * Like `toVisibleText`, for a text by which a person approves something. Blanks, empty lines and marks that could push
 * a part of it out of sight are replaced with their number, and a website's name with lookalikes is followed by its
 * real one.
 */
export function toFoldedText(text: string): VisibleText {
  const folded: string[] = [];
  let blankLines: string[] = [];
  const endBlankLines = () => {
    folded.push(...(blankLines.length > MOST_BLANK_LINES ? [`[${blankLines.length} 個空行]`] : blankLines));
    blankLines = [];
  };
  for (const line of toVisibleText(text).split('\n')) {
    if (BLANK_LINE.test(line)) blankLines.push('');
    else {
      endBlankLines();
      folded.push(
        withNetworkNames(line)
          .replace(LONG_BLANK, ({ length }) => `[${length} 個空白]`)
          .replace(TALL_MARKS, (marks) => `[${marks.replace(JOINERS, '').length} 個疊在一起的符號]`),
      );
    }
  }
  endBlankLines();
  return folded.join('\n') as VisibleText;
}
