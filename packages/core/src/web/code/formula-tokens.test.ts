/*
 * Checks how a formula is split into tokens and how these are coloured. The first tests call
 * `formulaTokens` on a whole formula, while the last one sends a formula through the editor's
 * language, which has to carry an open text to the next line in its own state. Both ways end in
 * `formulaTokenAt`, so a changed rule affects both.
 */
import { highlightTree } from '@lezer/highlight';
import { TOKEN_HIGHLIGHTER } from '@velmora/core/code/token-colours';
import { describe, expect, test } from 'vitest';
import { formulaLanguage } from './formula-language';
import { formulaTokens } from './formula-tokens';

/**
 * Cuts the words out of the whole formula, so a wrong line offset would show up as a wrong word.
 */
const words = (formula: string) =>
  formulaTokens(formula).tokens.map(({ kind, from, to }) => `${kind} ${formula.slice(from, to)}`);

// `true` and `prop` keep their kind before a bracket because they are looked up first, but `not(`
// becomes a function.
test.each([
  ['a1 1a', ['name a1', 'number 1', 'name a']],
  ['1.2.3', ['number 1.2', 'separator .', 'number 3']],
  ['1. .5 -5', ['number 1', 'separator .', 'separator .', 'number 5', 'operator -', 'number 5']],
  ["= & | ' { }", ['unknown =', 'unknown &', 'unknown |', "unknown '", 'unknown {', 'unknown }']],
  ['=== ** //', ['operator ==', 'unknown =', 'operator *', 'operator *', 'operator /', 'operator /']],
  ['sum (x)', ['function sum', 'bracket (', 'name x', 'bracket )']],
  ['sum\n(x', ['name sum', 'bracket (', 'name x']],
  [
    'true( prop( not( not x',
    [
      'boolean true',
      'bracket (',
      'keyword prop',
      'bracket (',
      'function not',
      'bracket (',
      'operator not',
      'name x',
    ],
  ],
  ['True AND', ['name True', 'name AND']],
  ['單價２\u3000* 數量', ['name 單價２', 'operator *', 'name 數量']],
  ['２３', ['unknown ２', 'unknown ３']],
  ['🙂🙂', ['unknown 🙂', 'unknown 🙂']],
  ['"a\\"b" c', ['text "a\\"b"', 'name c']],
  ['/*/ x */y', ['comment /*/ x */', 'name y']],
])('reads %s', (formula, expected) => {
  expect(words(formula)).toEqual(expected);
});

describe('across lines', () => {
  test('a comment and a text continue on the next line, even after an empty line or a backslash', () => {
    expect(words('a /* b\n\nc */ d')).toEqual(['name a', 'comment /* b', 'comment c */', 'name d']);
    // The backslash is the last character of its line, so it escapes nothing, and the quote on the
    // next line closes the text.
    expect(words('"a\\\n" b')).toEqual(['text "a\\', 'text "', 'name b']);
  });

  test('the result tells whether a comment or a text was not closed', () => {
    const open = (formula: string) => formulaTokens(formula).open;
    expect([open('1 /* a\n'), open('"a\nb'), open('"a" /* b */'), open('')]).toEqual([
      'comment',
      'text',
      null,
      null,
    ]);
  });
});

test('a formula is coloured by its tokens, and the state is passed from line to line', () => {
  const formula = 'sum(prop("價\n格")) /* 稅 */ + 1';
  const painted: string[] = [];
  highlightTree(formulaLanguage.parser.parse(formula), TOKEN_HIGHLIGHTER, (from, to, classes) =>
    painted.push(`${classes} ${formula.slice(from, to)}`),
  );
  // `))` is one piece because neighbours with the same class are joined, while the line break
  // splits the text in two.
  expect(painted).toEqual([
    'cm-tok-fn sum',
    'cm-tok-mark (',
    'cm-tok-keyword prop',
    'cm-tok-mark (',
    'cm-tok-string "價',
    'cm-tok-string 格"',
    'cm-tok-mark ))',
    'cm-tok-comment /* 稅 */',
    'cm-tok-keyword +',
    'cm-tok-number 1',
  ]);
});
