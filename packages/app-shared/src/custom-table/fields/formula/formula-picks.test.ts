/*
 * Checks `formulaPicksAt` without an editor, using a table of formulas with a marked caret. Each
 * row lists the expected labels and, for each, the whole formula after that pick, so the replaced
 * range, the inserted text and the new caret are tested together.
 */
import { expect, test } from 'vitest';
import { formulaPicksAt, type FormulaVocabulary } from './formula-picks';

const offerOf = (name: string) => ({ key: name, name, typeWords: '文字', relation: null });
const functionOf = (name: string) => ({ name, summary: '', signature: '', example: '', example_result: '' });

/**
 * One field name contains a quote, to test escaping. `linkedFields` knows only `書"單`, so every
 * other name has no linked fields.
 */
const VOCABULARY: FormulaVocabulary = {
  fields: () => ['標題', '價"格', '作者'].map(offerOf),
  linkedFields: (relation) => (relation === '書"單' ? ['標題', '書名'].map(offerOf) : []),
  groups: [{ key: 'number', label: '數字', functions: ['sum', 'map'].map(functionOf) }],
  operators: [{ symbol: 'and', summary: '兩個都成立' }],
};

/** "|" is the caret, in the formula and in the results. */
function offered(marked: string): Record<string, string> {
  // For `su|` the caret is 2 and the formula `su`. Replacing 0 to 2 with `sum()` and putting the
  // caret at 0 + 4 gives `sum(|)`.
  const caret = marked.indexOf('|');
  const formula = marked.replace('|', '');
  const found = formulaPicksAt(formula, caret, VOCABULARY);
  return Object.fromEntries(
    (found?.picks ?? []).map(({ label, text, caret: place }) => {
      // `to` can lie beyond the caret: in `prop("標|題") + 1` the rest of the old name is replaced
      // too.
      const written = formula.slice(0, found!.from) + text + formula.slice(found!.to);
      const at = found!.from + place;
      return [label, `${written.slice(0, at)}|${written.slice(at)}`];
    }),
  );
}

test.each<[formula: string, picks: Record<string, string>]>([
  // Keywords and functions.
  ['pr|', { prop: 'prop("|")' }],
  ['1 + PR|o', { prop: '1 + prop("|")' }],
  ['pr|("作者")', { prop: 'prop|("作者")' }],
  ['su|', { sum: 'sum(|)' }],
  ['su|m (1)', {}],
  ['a|', { and: 'and|' }],
  ['|', {}],
  ['_p|', {}],
  ['1|', {}],
  ['/* pr|', {}],
  ['"pr|', {}],
  // The fields of the table.
  ['prop("標|', { 標題: 'prop("標題")|' }],
  ['prop("標|題") + 1', { 標題: 'prop("標題")| + 1' }],
  ['prop("標|" + "a"', { 標題: 'prop("標題"| + "a"' }],
  ['prop("標| + prop("作者")', { 標題: 'prop("標題")| + prop("作者")' }],
  ['prop("價\\"|")', { '價"格': 'prop("價\\"格")|' }],
  ['prop("價\\|")', {}],
  ['prop("作者"|)', {}],
  ['sum("標|")', {}],
  // The fields of linked rows.
  ['current.prop("|")', {}],
  ['map(prop("書\\"單"), current.prop("書|"))', { 書名: 'map(prop("書\\"單"), current.prop("書名")|)' }],
  [
    'prop("書\\"單").filter((1 + 2) > 1).map(sum([1], current.prop("書|',
    {
      書名: 'prop("書\\"單").filter((1 + 2) > 1).map(sum([1], current.prop("書名")|',
    },
  ],
  [
    'map(filter(prop("書\\"單"), true), current.prop("書|',
    {
      書名: 'map(filter(prop("書\\"單"), true), current.prop("書名")|',
    },
  ],
  ['map(prop("作者"), current.prop("|', {}],
  ['prop("書\\"單").prop("|', {}],
])('%s offers %j', (formula, picks) => {
  // The whole record is compared, so an unexpected extra label fails as well. `{}` stands for no
  // picks, whether the function returned null or an empty list.
  expect(offered(formula)).toEqual(picks);
});
