import type { MarkedExtension } from 'marked';
import { escapeHtml } from '../text/html-escape';
import { listUpToItsEnd } from './list-end-rule';
import { maskOf } from './text-signs';
import { typedSignsRule } from './typed-signs-rule';

const maskNames = maskOf([
  // A product of two names: a*b, 5*x, 單價*數量
  String.raw`(?<=[A-Za-z\d)])\*(?=[A-Za-z\d(])|(?<=[\p{sc=Han}\d)])\*(?=[\p{sc=Han}\d(])`,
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

/** The agent writes Markdown, and means nearly all of its signs. */
export const replyRule: MarkedExtension = {
  tokenizer: {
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
