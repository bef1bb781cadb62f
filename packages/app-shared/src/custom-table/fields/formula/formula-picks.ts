import type {
  FormulaFunctionGroup,
  FormulaFunctions,
} from '@velmora/core/custom-table/formula/formula-endpoints';
import { startsWithTyped, type FieldOffer } from '@velmora/core/custom-table/formula/formula-offers';
import { withEscapes, withoutEscapes } from '@velmora/core/custom-table/formula/formula-text';
import { formulaTokens, type FormulaToken } from '@velmora/core/web/code/formula-tokens';

/** One item of the completion list. */
export interface FormulaPick {
  label: string;
  detail?: string;
  kind: 'word' | 'function' | 'field';
  /** The text that it inserts. */
  text: string;
  /** The position of the caret after that, from the start of the inserted text. */
  caret: number;
  /** Whether the completion list opens again afterwards. */
  opensAgain?: boolean;
}

/** The possible completions, and the range of the formula that they replace. */
export interface FormulaPicks {
  from: number;
  to: number;
  picks: FormulaPick[];
}

/** The names that a formula can use. */
export interface FormulaVocabulary {
  fields(): readonly FieldOffer[];
  /** The fields of the rows that a 關聯 field of this name links to. */
  linkedFields(relation: string): readonly FieldOffer[];
  groups: readonly FormulaFunctionGroup[];
  operators: FormulaFunctions['operators'];
}

/** Returns the completions for the text before the caret, or null. */
export function formulaPicksAt(
  formula: string,
  caret: number,
  vocabulary: FormulaVocabulary,
): FormulaPicks | null {
  const words = wordsOf(formula.slice(0, caret));
  const last = words.tokens.at(-1);
  if (last?.to !== caret || words.open === 'comment') return null;
  const found =
    words.open === 'text'
      ? fieldPicks(formula, caret, words, vocabulary)
      : namePicks(formula, caret, last, vocabulary);
  return found && found.picks.length > 0 ? found : null;
}

interface Words {
  tokens: readonly FormulaToken[];
  open: 'comment' | 'text' | null;
  /** Returns an empty string if there is no token at the index. */
  at(index: number): string;
}

function wordsOf(formula: string): Words {
  const { tokens, open } = formulaTokens(formula);
  const words = tokens.filter(({ kind }) => kind !== 'comment');
  return {
    tokens: words,
    open,
    at: (index) => formula.slice(words[index]?.from ?? 0, words[index]?.to ?? 0),
  };
}

/** Completes the name of a field, if the caret is in a string argument of `prop(`. */
function fieldPicks(
  formula: string,
  caret: number,
  words: Words,
  { fields, linkedFields }: FormulaVocabulary,
): FormulaPicks | null {
  const text = words.tokens.length - 1;
  if (words.at(text - 2) !== 'prop' || words.at(text - 1) !== '(') return null;
  const from = words.tokens[text]!.from + 1;
  const typed = formula.slice(from, caret);
  // The caret is between a backslash and the character that it escapes.
  if (/(?<!\\)(?:\\\\)*\\$/.test(typed)) return null;

  const isMethod = words.at(text - 3) === '.';
  const relation = isMethod && words.at(text - 4) === 'current' ? relationOfCurrent(words, text - 4) : null;
  const offers = !isMethod ? fields() : relation === null ? [] : linkedFields(relation);

  const end = closingQuote(formula, caret);
  const stepOver = end === null ? 0 : formula[end + 1] === ')' ? 2 : 1;
  const picks = offers
    .filter(({ name }) => startsWithTyped(name, withoutEscapes(typed)))
    .map(({ name, typeWords }): FormulaPick => {
      const written = withEscapes(name);
      const text = end === null ? `${written}")` : written;
      return { label: name, detail: typeWords, kind: 'field', text, caret: text.length + stepOver };
    });
  return { from, to: end ?? caret, picks };
}

/**
 * Returns where the string at the caret ends, or null if it is not closed yet. It is closed if an odd number of quotes
 * follows in the line.
 */
function closingQuote(formula: string, caret: number): number | null {
  const rest = /^.*/.exec(formula.slice(caret))![0];
  const quotes = [...rest.matchAll(/\\.|"/g)].filter(([mark]) => mark === '"');
  return quotes.length % 2 === 1 ? caret + quotes[0]!.index : null;
}

/**
 * Finds the 關聯 field to whose rows `current` refers. It checks each surrounding call, from the inside out: for
 * `map(prop("書"), current` and `prop("書").map(current` the result is 書.
 */
function relationOfCurrent(words: Words, current: number): string | null {
  let closed = 0;
  for (let index = current - 1; index >= 0; index--) {
    const word = words.at(index);
    if (word === ')' || word === ']') closed += 1;
    else if ((word === '(' || word === '[') && closed > 0) closed -= 1;
    else if (word === '(') {
      const relation = relationReadBy(words, index);
      if (relation !== null) return relation;
    }
  }
  return null;
}

/**
 * Returns the 關聯 field that is the first argument of a call, or on which the call is a method. `open` is the index of
 * its bracket.
 */
function relationReadBy(words: Words, open: number): string | null {
  if (!isCalled(words, open)) return null;
  return words.at(open - 2) === '.' ? relationEndingAt(words, open - 3) : relationStartingAt(words, open + 1);
}

const isCalled = ({ tokens }: Words, open: number) =>
  ['function', 'keyword'].includes(tokens[open - 1]?.kind ?? '');

/** Returns the 關聯 field of the value that starts at a token: `prop("書")`, or a call on it. */
function relationStartingAt(words: Words, start: number): string | null {
  let at = start;
  while (words.at(at) !== 'prop' && words.tokens[at]?.kind === 'function' && words.at(at + 1) === '(')
    at += 2;
  return propNameAt(words, at);
}

function relationEndingAt(words: Words, end: number): string | null {
  let start = end;
  for (let closed = 0; start >= 0; start--) {
    const word = words.at(start);
    if (word === ')') closed += 1;
    else if (word === '(') closed -= 1;
    if (closed > 0) continue;
    // Before the bracket is the name of the call, and before that there may be the value on which it is a method.
    if (word === '(' && isCalled(words, start)) start -= 1;
    if (words.at(start - 1) !== '.') break;
    start -= 1;
  }
  return relationStartingAt(words, start);
}

function propNameAt(words: Words, at: number): string | null {
  const isRead = words.at(at) === 'prop' && words.tokens[at + 2]?.kind === 'text' && words.at(at + 3) === ')';
  return isRead ? withoutEscapes(words.at(at + 2).slice(1, -1)) : null;
}

const LANGUAGE_WORDS = ['prop', 'current', 'true', 'false', 'and', 'or', 'not'];

const READ_A_FIELD = 'prop("")';

/** Completes a keyword or the name of a function. */
function namePicks(
  formula: string,
  caret: number,
  { from }: FormulaToken,
  { groups, operators }: FormulaVocabulary,
): FormulaPicks | null {
  const typed = formula.slice(from, caret);
  if (!/^\p{L}/u.test(typed)) return null;
  const to = caret + /^[\p{L}\p{N}_]*/u.exec(formula.slice(caret))![0].length;
  const isCalled = /^\s*\(/.test(formula.slice(to));

  const written = (text: string, stepBack = 0) => ({ text, caret: text.length - stepBack });
  const picks = [
    ...LANGUAGE_WORDS.map((label): FormulaPick => {
      const detail = operators.find(({ symbol }) => symbol === label)?.summary;
      const readsField = label === 'prop' && !isCalled;
      return {
        label,
        kind: 'word',
        ...(detail && { detail }),
        ...(readsField ? { ...written(READ_A_FIELD, 2), opensAgain: true } : written(label)),
      };
    }),
    ...groups
      .flatMap(({ functions }) => functions)
      .map(({ name: label, summary }): FormulaPick => ({
        label,
        kind: 'function',
        ...(summary && { detail: summary }),
        ...(isCalled ? written(label) : written(`${label}()`, 1)),
      })),
  ];
  const name = formula.slice(from, to);
  return {
    from,
    to,
    picks: picks.filter(({ label, text }) => startsWithTyped(label, typed) && text !== name),
  };
}
