import { type Tag, tagHighlighter, tags as t } from '@lezer/highlight';

/** The classes that set one colour in the light and in the dark theme. */
export interface ColourHalves {
  light: string;
  dark: string;
}

export interface TokenColour extends ColourHalves {
  /** The CSS variable that holds the colour. */
  variable: `--${string}`;
  tags: readonly Tag[];
  italic?: boolean;
}

/**
 * The colours of all code, in code boxes and in documents.
 *
 *     wrapper: TOKEN_COLOUR_CLASS sets --cm-tok-keyword …
 *       code box: a class for each token, coloured by the editor's theme
 *       elsewhere: `tokenStyleOf` writes var(--cm-tok-keyword) into the span
 */
export const TOKEN_COLOURS: readonly TokenColour[] = [
  {
    variable: '--cm-tok-keyword',
    tags: [t.keyword, t.controlKeyword, t.moduleKeyword, t.operatorKeyword, t.modifier, t.self, t.operator],
    light: '[--cm-tok-keyword:var(--color-violet-700)]',
    dark: 'dark:[--cm-tok-keyword:var(--color-petal-purple)]',
  },
  {
    variable: '--cm-tok-string',
    tags: [t.string, t.special(t.string), t.regexp, t.escape],
    light: '[--cm-tok-string:var(--color-emerald-700)]',
    dark: 'dark:[--cm-tok-string:var(--color-petal-green)]',
  },
  {
    variable: '--cm-tok-number',
    tags: [t.number, t.bool, t.null, t.atom],
    light: '[--cm-tok-number:var(--color-amber-700)]',
    dark: 'dark:[--cm-tok-number:var(--color-petal-orange)]',
  },
  {
    variable: '--cm-tok-name',
    tags: [t.propertyName, t.attributeName, t.labelName],
    light: '[--cm-tok-name:var(--color-sky-700)]',
    dark: 'dark:[--cm-tok-name:var(--color-petal-blue)]',
  },
  {
    variable: '--cm-tok-fn',
    tags: [
      t.function(t.variableName),
      t.function(t.propertyName),
      t.definition(t.variableName),
      t.className,
      t.typeName,
    ],
    light: '[--cm-tok-fn:var(--color-primary-700)]',
    dark: 'dark:[--cm-tok-fn:var(--color-primary-300)]',
  },
  {
    variable: '--cm-tok-comment',
    tags: [t.comment, t.lineComment, t.blockComment, t.docComment],
    light: '[--cm-tok-comment:var(--color-gray-500)]',
    dark: 'dark:[--cm-tok-comment:var(--color-muted)]',
    italic: true,
  },
  {
    variable: '--cm-tok-mark',
    tags: [t.punctuation, t.brace, t.squareBracket, t.paren, t.separator],
    light: '[--cm-tok-mark:var(--color-gray-400)]',
    dark: 'dark:[--cm-tok-mark:var(--color-gray-500)]',
  },
];

export function colourClass(colours: readonly ColourHalves[]): string {
  return colours.flatMap(({ light, dark }) => [light, dark]).join(' ');
}

/** Set this class on every element that contains code. It defines the colours of the tokens. */
export const TOKEN_COLOUR_CLASS = colourClass(TOKEN_COLOURS);

export function classOf(colour: TokenColour): string {
  return colour.variable.slice(2);
}

/** Highlights a parsed syntax tree without an editor. */
export const TOKEN_HIGHLIGHTER = tagHighlighter(
  TOKEN_COLOURS.map((colour) => ({ tag: colour.tags, class: classOf(colour) })),
);

/**
 * The inline style of a token outside a code box. The classes of tokens have styles only inside one. If a token has
 * several, the first in `TOKEN_COLOURS` gives the colour.
 */
export function tokenStyleOf(tokenClasses: string): string {
  const names = tokenClasses.split(' ');
  const colour = TOKEN_COLOURS.find((entry) => names.includes(classOf(entry)));
  if (!colour) return '';
  return `color:var(${colour.variable})${colour.italic ? ';font-style:italic' : ''}`;
}
