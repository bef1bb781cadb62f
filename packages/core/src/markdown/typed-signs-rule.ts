import { Tokenizer, type MarkedExtension, type Tokens } from 'marked';
import { textBeforeAddress } from './bare-address-rule';
import { listUpToItsEnd } from './list-end-rule';
import { maskOf } from './text-signs';

const maskTypedSigns = maskOf([
  // A single star within a word does not mean italics: 長*寬*高, 林*華
  String.raw`(?<=[\p{L}\p{N}])\*(?=[\p{L}\p{N}])`,
  // A star that is mentioned: "*" 為必填
  String.raw`(?<=")\*(?=")`,
  // File names and mail addresses: __init__.py, _lin_@example.com
  String.raw`(?<!_)_+(?=\.[A-Za-z]|@)`,
  // An account, a password or a name of a program: _lin.yj_, __init__
  String.raw`(?<=(?<![\w*])_[\w.\-]{0,60})_+(?!\w)`,
  // Tildes for a drawn-out tone at the end of a line: 好喔~~謝謝~~. A price that is struck through has digits.
  String.raw`(?<=\p{L})~~(?=\p{L}[^~\d\n]*~~(?![^\n]))`,
]);

/** Three signs are an arrow or the prompt of a program: >>> 點這裡 */
const QUOTE = /^ {0,3}>{1,2}(?:[ \t\n]|$)/;
const QUOTED_LINES = /^(?: {0,3}>[^\n]*(?:\n|$))+/;
const TABLE_LINES = /^[^\n]*\n[^\n]*(?:\n[^\n]*\|[^\n]*)*(?:\n|$)/;
const INDENTED_WORDS = /^[ \t][^\n]*\p{sc=Han}/u;
const AMOUNT = /^ {0,3}> *\$?\d[\d,.]* *(?:元|塊|萬|%|人|件|個|天|小時|歲|度|公[斤克分尺里]|kg|cm)/;
const TILDE_FENCE = /^ {0,3}~/;
const CLOSED_TILDE_FENCE = /^ {0,3}(~{3,})[ \t]*[\w+-]*[ \t]*\n(?:[^]*?\n)?? {0,3}\1~*[ \t]*(?:\n|$)/;
/** Not a list: a sum ("+ 運費 60"), a number that begins with zero, a year ("2026. 好年") and a marker without text. */
const NO_LIST = /^ {0,3}(?:\+|0\d*[.)]|\d{4}|(?:[-*]|\d+[.)])[ \t]*(?:\n[ \t]*)*$)/;
/**
 * Emphasis never begins before a closing punctuation mark: 王**、李**, *.jpg/*.png. The others are emoticons: *^_^*
 * (*´∀`*) *_* _(:3 」∠ )_
 */
const NO_EMPHASIS =
  /^(?:[*_]+[)\]}.,;:!?）」』】》、，。；：！？]|\*(?!`)[\p{Sk}≧≦]|\*_+\*|_\([^\p{L}\p{N}])/u;
/**
 * Brackets after brackets only mean a link if they contain an address. A link would hide the text in [台北](站前店) and
 * list[0](x).
 */
const ADDRESS = /^<?(?:tel:|[a-z][a-z\d+.-]*:(?!\d)|[/#?]|\.{1,2}\/|[\w-]+(?:\/[\w.-]+)*\.[a-z]{2})/i;
const PATH_REST = /^\\[^\s<>"|，。；、）」]+/;
const SERVER_PATH = /^\\\\[\p{L}\p{N}][^\s<>"|，。；、）」]*/u;

/**
 * Keeps signs that people in a chat type without thinking of Markdown. Documents do not use this rule, because the
 * signs in an imported file are meant as Markdown, and an exported file must give the same document when it is imported
 * again.
 */
export const typedSignsRule: MarkedExtension = {
  tokenizer: {
    // The parser calls this first for every block. From a paragraph, it then removes what this pattern finds: nothing.
    // Otherwise, code would lose the blanks at the start of its lines.
    space() {
      this.rules.other = { ...this.rules.other, leadingSpaceTabGlobal: /(?!)/g };
      return false;
    },
    br(source) {
      const token = Tokenizer.prototype.br.call(this, source);
      return token && { ...token, raw: token.raw.slice(0, token.raw.indexOf('\n') + 1) };
    },
    blockquote(source) {
      if (!QUOTE.test(source) || isNoQuote(source)) return undefined;
      // Markdown would add the next line to the quote, but in a chat it is usually the reply to it.
      const [quoted] = QUOTED_LINES.exec(source)!;
      return Tokenizer.prototype.blockquote.call(this, quoted) as Tokens.Blockquote | undefined;
    },
    table(source) {
      // Markdown would show the sentence below a table as one more row of it.
      const [rows = source] = TABLE_LINES.exec(source) ?? [];
      return Tokenizer.prototype.table.call(this, rows);
    },
    // Markdown would show an indented Chinese paragraph as code.
    code: (source) => (INDENTED_WORDS.test(source) ? undefined : false),
    list(source) {
      return NO_LIST.test(source) ? undefined : listUpToItsEnd(this, source);
    },
    hr: (source) => (/^ {0,3}(?:\*{4}|_{4})/.test(source) ? undefined : false),
    fences(source) {
      if (TILDE_FENCE.test(source)) return CLOSED_TILDE_FENCE.test(source) ? false : undefined;
      return typedCode(source) ?? false;
    },
    // A line of dashes or equals signs does not turn the line above it into a heading.
    lheading: () => undefined,

    emStrong: (source) => (NO_EMPHASIS.test(source) ? undefined : false),
    link(source) {
      const [, , address] = this.rules.inline.link.exec(source) ?? [];
      return address === undefined || ADDRESS.test(address) ? false : undefined;
    },
    codespan: (source) => (liesBetweenFaces(source) ? undefined : false),
    escape(source) {
      // The emoticons \(^o^)/ and ¯\_(ツ)_/¯, a pattern such as \[a-z\], and the address of a shared folder: \\NAS01\報價
      const typed = /^\\(?:[!"$%&'(),./:;<=?@[\]^{|}]|_\()/.exec(source) ?? SERVER_PATH.exec(source);
      return typed ? { type: 'escape', raw: typed[0], text: typed[0] } : false;
    },
    inlineText(source) {
      const token = textBeforeAddress(this, source);
      if (!token || !/[\w.%)\]}+:]$/.test(token.raw)) return token;
      // The rest of a path or a pattern, whose backslashes must be kept: C:\Users\lin\.ssh, ..\_old\*.js, \d+\.\d+
      const [rest = ''] = PATH_REST.exec(source.slice(token.raw.length)) ?? [];
      return { ...token, raw: token.raw + rest, text: token.text + rest };
    },
  },
  hooks: { emStrongMask: maskTypedSigns },
};

/**
 * Whether a line that begins with ">" is no quote, as "> 5000 元打九折", "> 點這裡 <" and "> < 好冷". A line with an amount
 * is a quote if the next line begins with ">" too.
 */
function isNoQuote(source: string): boolean {
  const [line = '', next = ''] = source.split('\n', 2);
  return /^ *> *<\s|<\s*$/.test(line) || (AMOUNT.test(line) && !next.trimStart().startsWith('>'));
}

/**
 * People often write code directly after the opening backticks, or the closing ones directly after the code. Markdown would
 * leave out the first line, and show the rest of the message as code.
 */
function typedCode(source: string): Tokens.Code | undefined {
  const [opening, first = ''] = /^ {0,3}`{3}(?!`)([^`\n]*)(?:\n|$)/.exec(source) ?? [];
  if (opening === undefined) return undefined;
  const close = source.indexOf('```', opening.length);
  const end = close < 0 ? source.length : close;
  const rest = source.slice(opening.length, end);
  const isClosedBelow = close < 0 || /\n[ \t]*$/.test(rest);
  const isLanguage = rest.trim() !== '' && (isClosedBelow ? /^[\w+#.-]*\s*$/ : /^\s*$/).test(first);
  const [behind = ''] = /^`*[ \t]*\n?/.exec(source.slice(end)) ?? [];
  const text = (isLanguage ? rest : `${first}\n${rest}`).replace(/\n[ \t]*$/, '');
  return { type: 'code', raw: source.slice(0, end) + behind, lang: isLanguage ? first.trim() : '', text };
}

/** Whether two backticks are parts of two emoticons: (´・ω・`) 謝謝 (´・ω・`) */
function liesBetweenFaces(source: string): boolean {
  const [, inside] = /^`([^\s\w`]?\)[^`]*)`/.exec(source) ?? [];
  return inside !== undefined && inside.lastIndexOf('(') > inside.lastIndexOf(')');
}
