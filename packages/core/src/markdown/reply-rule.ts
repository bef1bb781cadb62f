import { Tokenizer, type MarkedExtension, type Tokens } from 'marked';
import { escapeHtml } from '../text/html-escape';
import { listUpToItsEnd } from './list-end-rule';
import { isMaskedSign, maskOf } from './text-signs';
import { typedSignsRule } from './typed-signs-rule';

const maskNames = maskOf([
  // A product of two names: a*b, 5*x
  String.raw`(?<=[A-Za-z\d)])\*(?=[A-Za-z\d(])`,
  // __init__.py
  String.raw`(?<!_)_+(?=\.[A-Za-z]|@)`,
  // src/**/*.ts
  String.raw`(?<!\*\/?)(?:\*+\/)+\*(?=\.)`,
]);

/**
 * The amounts in "$100 和 $200" are no formula. One of a single line may stand in a sentence.
 */
const FORMULA = /^(?:\$\$[^]+?\$\$|\$(?=[^\s$])[^$\n]*?[^\s$\\]\$(?![\d$])|\\\([^\n]+?\\\)|\\\[[^]+?\\\])/;
const FORMULA_BLOCK = /^ {0,3}(\$\$[^]+?\$\$|\\\[[^]+?\\\])[ \t]*(?:\n|$)/;
const FORMULA_BLOCK_START = /(?<=\n) {0,3}(?:\$\$|\\\[)/;
const FORMULA_START = /\$|\\[([]/;

/**
 * The agent writes Markdown, and means each of its signs. By the rules of CommonMark, `**.NET**是` would keep its stars,
 * because there are no spaces around Chinese words.
 */
export const replyRule: MarkedExtension = {
  tokenizer: {
    emStrong(source, masked, before) {
      if (isMaskedSign(source, masked)) return undefined;
      const end = endOfStars(masked.slice(masked.length - source.length));
      if (end === null) return Tokenizer.prototype.emStrong.call(this, source, masked, before);
      const signs = source.startsWith('**') && !source.startsWith('***') ? 2 : 1;
      const raw = source.slice(0, end);
      const text = raw.slice(signs, -signs);
      const type = signs === 2 ? 'strong' : 'em';
      return { type, raw, text, tokens: this.lexer.inlineTokens(text) } as Tokens.Strong | Tokens.Em;
    },
    table: typedSignsRule.tokenizer!.table!,
    list(source) {
      return listUpToItsEnd(this, source);
    },
    lheading: () => undefined,
  },
  extensions: [
    {
      // A line of a formula may begin with a minus, and would otherwise be an item of a list.
      name: 'formulaBlock',
      level: 'block',
      // This is called for every paragraph, so it must not search the whole rest of the text.
      start: (source) => FORMULA_BLOCK_START.exec(source.slice(0, 2000))?.index,
      tokenizer(source) {
        const [raw, text] = FORMULA_BLOCK.exec(source) ?? [];
        return raw === undefined ? undefined : { type: 'formulaBlock', raw, text };
      },
      renderer: ({ text }) => `<p>${escapeHtml(text as string)}</p>\n`,
    },
    {
      name: 'formula',
      level: 'inline',
      start: (source) => FORMULA_START.exec(source)?.index,
      tokenizer(source) {
        const [raw] = FORMULA.exec(source) ?? [];
        return raw === undefined ? undefined : { type: 'text', raw, text: raw };
      },
    },
  ],
  hooks: { emStrongMask: maskNames },
};

/** Where the emphasis ends that begins with the stars at the start of the text. Null if this line has no such end. */
function endOfStars(masked: string): number | null {
  const [, stars] = /^(\*{1,3})(?![\s*])/.exec(masked) ?? [];
  if (!stars) return null;
  const [line = ''] = masked.split('\n', 1);
  for (const { 0: run, index } of line.matchAll(/(?<!^)(?<=[^\s*])\*+/g))
    if (run.length === stars.length) return index + run.length;
  return null;
}
