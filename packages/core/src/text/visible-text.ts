declare const isVisibleText: unique symbol;

/** A text in which no character is hidden. Ask for this type wherever a person decides by words from outside. */
export type VisibleText = string & { readonly [isVisibleText]: true };

/** U+2800 is the braille letter without dots. It looks like a space, but the browser does not collapse several of them. */
const HIDDEN = String.raw`(?!\r\n)[[\p{Cc}\p{Zl}\p{Zp}\p{Bidi_Control}\p{Default_Ignorable_Code_Point}\u2800]--[\t\n]]`;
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
