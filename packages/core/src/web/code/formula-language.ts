import { StreamLanguage } from '@codemirror/language';
import { type FormulaOpen, formulaTokenAt, type FormulaTokenKind } from './formula-tokens';

/** The highlighting tag of each kind of word. */
const TAGS: Record<FormulaTokenKind, string | null> = {
  comment: 'blockComment',
  text: 'string',
  boolean: 'bool',
  keyword: 'keyword',
  function: 'variableName.function',
  operator: 'operator',
  name: 'variableName',
  number: 'number',
  bracket: 'paren',
  separator: 'separator',
  blank: null,
  unknown: null,
};

/** Paints a table formula. The site alone works formulas out. */
export const formulaLanguage = StreamLanguage.define<{ open: FormulaOpen }>({
  name: 'formula',
  startState: () => ({ open: null }),
  token(line, state) {
    const { kind, to, open } = formulaTokenAt(line.string, line.pos, state.open);
    line.pos = to;
    state.open = open;
    return TAGS[kind];
  },
  languageData: { commentTokens: { block: { open: '/*', close: '*/' } } },
});
