import { escapeHtml } from '../../text/html-escape';
import { withEntitiesRead } from '../../markdown/character-references';
import { clamp } from './geometry';
import type { TextAlign } from './layer';

/** A text with one style. A property is null if no element around the text sets it. */
export interface TextRun {
  text: string;
  bold: boolean;
  italic: boolean;
  underline: boolean;
  strike: boolean;
  color: string | null;
  /** In pixels. */
  fontSize: number | null;
  fontFamily: string | null;
}

export const LINE_BREAK = 'line-break';

type Piece = TextRun | typeof LINE_BREAK;

export interface TextParagraph {
  /** Null for the alignment of the layer. */
  align: TextAlign | null;
  pieces: readonly Piece[];
}

/**
 * The paragraphs of a text layer. The HTML is parsed here and not by the browser, so that a stored design cannot run a
 * script or load anything. Only the text of unknown elements is used.
 */
export function textRunsOf(html: string): readonly TextParagraph[] {
  const paragraphs: TextParagraph[] = [];
  /** Text outside of paragraphs. */
  let loose: Piece[] = [];
  let pieces: Piece[] | null = null;
  let look: Look = NO_LOOK;
  const open: { tag: string; outside: Look }[] = [];

  const closeLoose = () => {
    const hasWords = loose.some((piece) => piece !== LINE_BREAK && piece.text.trim() !== '');
    if (hasWords) paragraphs.push({ align: null, pieces: loose });
    loose = [];
  };
  const add = (piece: Piece) => (pieces ?? loose).push(piece);
  const close = (tag: string) => {
    const at = open.findLastIndex((each) => each.tag === tag);
    if (at === -1) return;
    look = open[at]!.outside;
    if (open.splice(at).some((each) => each.tag === 'p')) pieces = null;
  };

  for (const piece of markupOf(html)) {
    if (piece.kind === 'words') add({ ...look, text: withEntitiesRead(piece.text) });
    else if (piece.kind === 'close') close(piece.tag);
    else if (piece.tag === 'br') add(LINE_BREAK);
    else if (KNOWN_TAGS.has(piece.tag) && open.length < MAX_DEPTH) {
      // As in a browser, a paragraph ends where the next one begins.
      if (piece.tag === 'p') close('p');
      open.push({ tag: piece.tag, outside: look });
      const style = STYLED_TAGS.has(piece.tag) ? declarationsOf(piece.attributes) : NO_STYLE;
      look = { ...look, ...MARKS[piece.tag], ...lookOf(style) };
      if (piece.tag === 'p') {
        closeLoose();
        pieces = [];
        paragraphs.push({ align: textAlignOf(style.get('text-align')?.toLowerCase()), pieces });
      }
    }
  }
  closeLoose();
  return paragraphs;
}

/**
 * Converts paragraphs to safe HTML. Every text has its style on its own `span`, because the text editor ignores all
 * styles of a `p` except for its alignment.
 */
export function textHtmlOf(paragraphs: readonly TextParagraph[]): string {
  return paragraphs
    .map(({ align, pieces }) => {
      const style = align ? ` style="text-align: ${align};"` : '';
      return `<p${style}>${pieces.map((piece) => (piece === LINE_BREAK ? '<br>' : runHtml(piece))).join('')}</p>`;
    })
    .join('');
}

/** Makes stored HTML safe to show on the page. */
export function safeTextHtml(html: string): string {
  return textHtmlOf(textRunsOf(html));
}

/** The limits for scaling a font size. */
export const FONT_SIZES = { min: 8, max: 1000 };

export function scaledFontSize(size: number, factor: number): number {
  return Math.round(clamp(FONT_SIZES.min, size * factor, FONT_SIZES.max));
}

/** Text without a font size gets one. Otherwise other programs would show it in the default size again. */
export function scaleFontSizes(html: string, factor: number, defaultSize: number): string {
  const paragraphs = textRunsOf(html).map((paragraph) => ({
    ...paragraph,
    pieces: paragraph.pieces.map((piece) =>
      piece === LINE_BREAK
        ? piece
        : { ...piece, fontSize: scaledFontSize(piece.fontSize ?? defaultSize, factor) },
    ),
  }));
  return textHtmlOf(paragraphs);
}

type Look = Omit<TextRun, 'text'>;

const NO_LOOK: Look = {
  bold: false,
  italic: false,
  underline: false,
  strike: false,
  color: null,
  fontSize: null,
  fontFamily: null,
};

const MARKS: Readonly<Record<string, Partial<Look>>> = {
  strong: { bold: true },
  em: { italic: true },
  u: { underline: true },
  s: { strike: true },
};

const STYLED_TAGS = new Set(['p', 'span']);
const KNOWN_TAGS = new Set([...STYLED_TAGS, ...Object.keys(MARKS)]);

/** Much deeper than any real formatting. It limits the time for finding an opening tag in a malicious text. */
const MAX_DEPTH = 100;

/** Elements that are removed with their content. */
const DROPPED_TAGS = new Set([
  'script',
  'style',
  'svg',
  'math',
  'iframe',
  'object',
  'noscript',
  'noembed',
  'noframes',
  'template',
  'textarea',
  'title',
  'xmp',
]);

type Style = ReadonlyMap<string, string>;
const NO_STYLE: Style = new Map();

/** The CSS declarations in the `style` attribute of an element. */
function declarationsOf(attributes: string): Style {
  const written = /(?:^|\s)style\s*=\s*(?:"([^"]*)"|'([^']*)')/i.exec(attributes);
  const style = withEntitiesRead(written?.[1] ?? written?.[2] ?? '');
  return new Map(
    style.split(';').flatMap((declaration): [string, string][] => {
      const colon = declaration.indexOf(':');
      if (colon === -1) return [];
      return [[declaration.slice(0, colon).trim().toLowerCase(), declaration.slice(colon + 1).trim()]];
    }),
  );
}

function lookOf(style: Style): Partial<Look> {
  const color = style.get('color');
  const fontFamily = style.get('font-family');
  const pixels = Number(/^(\d+(?:\.\d+)?)px$/i.exec(style.get('font-size') ?? '')?.[1] ?? Number.NaN);
  return {
    ...(color && { color }),
    ...(fontFamily && { fontFamily }),
    ...(pixels > 0 && { fontSize: Math.min(pixels, FONT_SIZES.max) }),
  };
}

/** Null for any other value, which may be in stored or pasted HTML. */
export function textAlignOf(value: unknown): TextAlign | null {
  return value === 'left' || value === 'center' || value === 'right' ? value : null;
}

function runHtml({ text, bold, italic, underline, strike, color, fontSize, fontFamily }: TextRun): string {
  const style = [
    color && `color: ${color};`,
    fontSize && `font-size: ${fontSize}px;`,
    fontFamily && `font-family: ${fontFamily};`,
  ]
    .filter(Boolean)
    .join(' ');
  const marks = [bold && 'strong', italic && 'em', underline && 'u', strike && 's'].filter(
    (mark) => mark !== false,
  );
  const marked = marks.reduceRight((inside, mark) => `<${mark}>${inside}</${mark}>`, escapeHtml(text));
  return style ? `<span style="${escapeHtml(style)}">${marked}</span>` : marked;
}

type Markup =
  | { kind: 'words'; text: string }
  | { kind: 'open'; tag: string; attributes: string }
  | { kind: 'close'; tag: string };

/** Reads the text only once, so that even a malicious one takes no longer than its length. */
function* markupOf(html: string): Generator<Markup> {
  let at = 0;
  while (at < html.length) {
    const start = tagStart(html, at);
    if (start > at) yield { kind: 'words', text: html.slice(at, start) };
    if (start === html.length) return;

    if (html.startsWith('<!--', start)) {
      at = endAfter(html, '-->', start + 4);
      continue;
    }
    const end = tagEnd(html, start);
    const inside = html.slice(start + 1, end);
    at = end + 1;
    const tag = /^\/?([^\s/>]*)/.exec(inside)![1]!.toLowerCase();
    if (inside.startsWith('/')) yield { kind: 'close', tag };
    else if (DROPPED_TAGS.has(tag) && !inside.endsWith('/')) at = afterElement(html, tag, at);
    else yield { kind: 'open', tag, attributes: inside.slice(tag.length) };
  }
}

/** The next "<" that begins a tag. Any other "<" is text. */
function tagStart(html: string, from: number): number {
  for (let at = html.indexOf('<', from); at !== -1; at = html.indexOf('<', at + 1)) {
    if (/[a-z/!?]/i.test(html[at + 1] ?? '')) return at;
  }
  return html.length;
}

/**
 * The ">" that ends a tag, ignoring those in quotes. As in a browser, a tag without an end extends to the end of the
 * text.
 */
function tagEnd(html: string, start: number): number {
  let quote = '';
  for (let at = start + 1; at < html.length; at += 1) {
    const character = html[at]!;
    if (quote) {
      if (character === quote) quote = '';
    } else if (character === '"' || character === "'") quote = character;
    else if (character === '>') return at;
  }
  return html.length;
}

function afterElement(html: string, tag: string, from: number): number {
  const closing = new RegExp(`</${tag}[\\s/>]`, 'gi');
  closing.lastIndex = from;
  const found = closing.exec(html);
  return found ? tagEnd(html, found.index) + 1 : html.length;
}

function endAfter(html: string, end: string, from: number): number {
  const at = html.indexOf(end, from);
  return at === -1 ? html.length : at + end.length;
}
