declare const isInPlainSight: unique symbol;

/** A text that shows all of its characters. Ask for this type wherever a person decides by words from outside. */
export type PlainSight = string & { readonly [isInPlainSight]: true };

const HIDDEN = String.raw`(?!\r\n)[[\p{Cc}\p{Zl}\p{Zp}\p{Bidi_Control}\p{Default_Ignorable_Code_Point}]--[\t\n]]`;
const ANY_HIDDEN = new RegExp(HIDDEN, 'v');

/** What joins an emoji, picks the shape of a Chinese character or parts Persian letters deceives nobody. */
const HARMLESS = String.raw`\p{RGI_Emoji}|[\p{Extended_Pictographic}\p{sc=Han}]\p{VS}|[\p{sc=Arab}\p{M}][\u200C\u200D]`;

/**
 * Replaces the characters that nobody can see, and those that turn the reading direction: with them, a command or a
 * name can look like another one.
 */
export function withHiddenMarked(text: string, mark: (hidden: string) => string): string {
  if (!ANY_HIDDEN.test(text)) return text;
  return text.replace(new RegExp(`${HARMLESS}|(${HIDDEN})`, 'gv'), (found, hidden?: string) =>
    hidden === undefined ? found : mark(hidden),
  );
}

/** The text with a mark, such as [U+202E], for each character that could deceive the person who decides by it. */
export const inPlainSight = (text: string): PlainSight =>
  withHiddenMarked(
    text,
    (hidden) => `[U+${hidden.codePointAt(0)!.toString(16).toUpperCase().padStart(4, '0')}]`,
  ) as PlainSight;
