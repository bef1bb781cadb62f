import { StreamLanguage } from '@codemirror/language';
import { type FormulaOpen, formulaTokenAt, type FormulaTokenKind } from './formula-tokens';

/** The name of the highlighting tag for each kind of token. */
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

/** Colours the formula of a table. Only the site can check and calculate it. */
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
