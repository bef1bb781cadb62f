import { withoutEscapes } from '@velmora/core/custom-table/formula/formula-text';
import { formulaTokens, type FormulaToken } from '@velmora/core/web/code/formula-tokens';

/** A stretch of the formula's text. */
export interface Place {
  from: number;
  to: number;
}

/** An operator is stored as a call too: `1 + 2` is a call of `+`. */
export type FormulaNode = Place & { depth: number } & (
    | { is: 'value'; value: string | number | boolean }
    | { is: 'list'; items: FormulaNode[] }
    | { is: 'current' }
    /** A field of the formula's own row, or of the row that `of` gives. `at` is where its name stands. */
    | { is: 'prop'; name: string; at: Place; of: FormulaNode | null }
    | { is: 'call'; name: string; nameAt: Place; args: FormulaNode[] }
  );

/** Thrown for an error in a formula, with the place of the error. */
export class FormulaProblem extends Error {
  readonly place: Place;
  /** Whether it reads a field that is not there. */
  readonly isFieldGone: boolean;

  constructor(place: Place, message: string, isFieldGone = false) {
    super(message);
    this.place = place;
    this.isFieldGone = isFieldGone;
  }
}

export const MOST_FORMULA_CHARACTERS = 5000;
/**
 * A formula that is nested more deeply could overflow the stack, both while it is parsed and while it is calculated.
 */
const MOST_DEPTH = 60;
/** The parser calls itself for each nested operand. This limits how deep these calls can go. */
const MOST_OPEN = 200;

const ALIASES: Record<string, string> = { and: '&&', or: '||', not: '!' };
/** The precedence of each operator. In `1 + 2 * 3`, `*` is calculated first, because its number is higher. */
const BINDING = new Map(
  [['||'], ['&&'], ['==', '!='], ['<', '>', '<=', '>='], ['+', '-'], ['*', '/', '%'], ['^']].flatMap(
    (symbols, at) => symbols.map((symbol): [string, number] => [symbol, at + 1]),
  ),
);
const OF_COMPARISON = BINDING.get('==')!;
const OF_POWER = BINDING.get('^')!;

/** Reads a formula, or throws its first problem. */
export function parseFormula(formula: string): FormulaNode {
  if (formula.length > MOST_FORMULA_CHARACTERS) {
    const rest = { from: MOST_FORMULA_CHARACTERS, to: formula.length };
    throw new FormulaProblem(rest, `公式最多 ${MOST_FORMULA_CHARACTERS} 個字。`);
  }
  const tokens = wholeTokens(formula);
  let at = 0;
  let open = 0;

  const textOf = ({ from, to }: Place) => formula.slice(from, to);
  const symbolAt = (token: FormulaToken | undefined): string | undefined => {
    if (!token || token.kind === 'text') return undefined;
    const text = textOf(token);
    return ALIASES[text] ?? text;
  };
  const isNext = (symbol: string) => symbolAt(tokens[at]) === symbol;
  const lastPlace = (): Place => tokens.at(-1) ?? { from: 0, to: 0 };

  function take(symbol: string): Place {
    const token = tokens[at];
    if (!token) throw new FormulaProblem(lastPlace(), `公式還沒寫完，少了「${symbol}」。`);
    if (!isNext(symbol)) throw new FormulaProblem(token, `這裡要有「${symbol}」。`);
    at += 1;
    return token;
  }

  function node<Kind extends object>(place: Place, kind: Kind, parts: FormulaNode[] = []) {
    const depth = 1 + Math.max(0, ...parts.map((part) => part.depth));
    if (depth > MOST_DEPTH) throw tooDeep(place);
    return { from: place.from, to: place.to, depth, ...kind };
  }

  const call = (nameAt: Place, name: string, args: FormulaNode[]): FormulaNode =>
    node(
      { from: Math.min(nameAt.from, args[0]?.from ?? nameAt.from), to: tokens[at - 1]!.to },
      { is: 'call' as const, name, nameAt, args },
      args,
    );

  /** Reads the parts up to the closing bracket, which are separated by commas. The opening bracket was already read. */
  function listUntil(end: string): FormulaNode[] {
    const items: FormulaNode[] = [];
    while (!isNext(end)) {
      if (items.length > 0) take(',');
      items.push(expression());
    }
    take(end);
    return items;
  }

  function fieldName(): { name: string; at: Place } {
    take('(');
    const token = tokens[at];
    if (!token || token.kind !== 'text')
      throw new FormulaProblem(token ?? lastPlace(), '這裡要有欄位的名稱，放在雙引號裡。');
    at += 1;
    take(')');
    return { name: writtenText(textOf(token)), at: { from: token.from, to: token.to } };
  }

  function operand(): FormulaNode {
    const token = tokens[at];
    if (!token) throw new FormulaProblem(lastPlace(), '公式還沒寫完。');
    at += 1;
    const text = textOf(token);
    const symbol = symbolAt(token);
    if (token.kind === 'text') return node(token, { is: 'value' as const, value: writtenText(text) });
    if (token.kind === 'number') return node(token, { is: 'value' as const, value: Number(text) });
    if (token.kind === 'boolean') return node(token, { is: 'value' as const, value: text === 'true' });
    if (symbol === 'current') return node(token, { is: 'current' as const });
    if (symbol === 'prop') {
      const field = fieldName();
      return node({ from: token.from, to: tokens[at - 1]!.to }, { is: 'prop' as const, ...field, of: null });
    }
    if (symbol === '(') {
      const inner = expression();
      take(')');
      return inner;
    }
    if (symbol === '[') {
      const items = listUntil(']');
      return node({ from: token.from, to: tokens[at - 1]!.to }, { is: 'list' as const, items }, items);
    }
    // "not" binds more loosely than "!": `not (a) == b` negates the whole comparison.
    if (symbol === '!') return call(token, '!', [binary(text === 'not' ? OF_COMPARISON : OF_POWER)]);
    if (symbol === '-') return call(token, '-', [binary(OF_POWER)]);
    if (token.kind === 'function') {
      take('(');
      return call(token, symbol!, listUntil(')'));
    }
    if (token.kind === 'name')
      throw new FormulaProblem(token, `不認識「${text}」。讀欄位請寫 prop("${text}")。`);
    throw new FormulaProblem(token, '這裡要有一個值。');
  }

  function withMethods(): FormulaNode {
    let value = operand();
    while (isNext('.')) {
      at += 1;
      const token = tokens[at];
      if (isNext('prop')) {
        at += 1;
        const field = fieldName();
        value = node(
          { from: value.from, to: tokens[at - 1]!.to },
          { is: 'prop' as const, ...field, of: value },
          [value],
        );
      } else if (token?.kind === 'function') {
        at += 1;
        take('(');
        value = call(token, textOf(token), [value, ...listUntil(')')]);
      } else {
        throw new FormulaProblem(token ?? lastPlace(), '「.」後面要有一個函式。');
      }
    }
    return value;
  }

  function binary(weakest: number): FormulaNode {
    open += 1;
    if (open > MOST_OPEN) throw tooDeep(tokens[at] ?? lastPlace());
    let left = withMethods();
    for (;;) {
      const token = tokens[at];
      const symbol = symbolAt(token);
      const binding = symbol === undefined ? undefined : BINDING.get(symbol);
      if (!token || binding === undefined || binding < weakest) {
        open -= 1;
        return left;
      }
      at += 1;
      // Powers are grouped from the right: 2 ^ 3 ^ 2 is 2 ^ 9.
      left = call(token, symbol!, [left, binary(binding === OF_POWER ? binding : binding + 1)]);
    }
  }

  function expression(): FormulaNode {
    let value = binary(1);
    if (isNext('?')) {
      const question = take('?');
      const then = expression();
      take(':');
      value = call(question, 'if', [value, then, expression()]);
    }
    return value;
  }

  const whole = expression();
  const extra = tokens[at];
  if (extra) throw new FormulaProblem(extra, '公式在這裡之前就寫完了，後面多了東西。');
  return whole;
}

const tooDeep = (place: Place) => new FormulaProblem(place, '公式包了太多層，請拆成幾個欄位。');

const writtenText = (text: string): string => withoutEscapes(text.slice(1, -1));

const WHOLE_TEXT = /^"(?:[^"\\]|\\[\s\S])*"$/;

/** The tokens without comments. A text that goes over several lines is one token here. */
function wholeTokens(formula: string): FormulaToken[] {
  const { tokens, open } = formulaTokens(formula);
  const whole: FormulaToken[] = [];
  let pending: FormulaToken | null = null;
  for (const token of tokens) {
    if (token.kind === 'comment') continue;
    const from: number = pending?.from ?? token.from;
    const joined: FormulaToken = { ...token, from };
    if (token.kind === 'text' && !WHOLE_TEXT.test(formula.slice(from, token.to))) {
      pending = joined;
    } else {
      whole.push(joined);
      pending = null;
    }
  }
  const last = tokens.at(-1);
  if (open !== null && last)
    throw new FormulaProblem(
      pending ?? last,
      open === 'text' ? '文字少了結尾的雙引號。' : '註解少了結尾的「*/」。',
    );
  return whole;
}
