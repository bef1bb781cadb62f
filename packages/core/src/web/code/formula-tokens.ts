export type FormulaTokenKind =
  | 'comment'
  | 'text'
  | 'boolean'
  | 'keyword'
  | 'function'
  | 'operator'
  | 'name'
  | 'number'
  | 'bracket'
  | 'separator'
  | 'blank'
  | 'unknown';

/** What is still open at the end of a line and continues on the next one. */
export type FormulaOpen = 'comment' | 'text' | null;

export interface FormulaToken {
  kind: FormulaTokenKind;
  from: number;
  to: number;
}

/** The tokens of a whole formula without white space, and what is still open at its end. */
export function formulaTokens(formula: string): { tokens: FormulaToken[]; open: FormulaOpen } {
  const tokens: FormulaToken[] = [];
  let open: FormulaOpen = null;
  let lineStart = 0;
  for (const line of formula.split('\n')) {
    for (let from = 0; from < line.length;) {
      const token = formulaTokenAt(line, from, open);
      if (token.kind !== 'blank') {
        tokens.push({ kind: token.kind, from: lineStart + from, to: lineStart + token.to });
      }
      open = token.open;
      from = token.to;
    }
    lineStart += line.length + 1;
  }
  return { tokens, open };
}

/**
 * The token at position `from` of a line. `open` is what was still open before it, also from the previous line. A token
 * is never empty.
 */
export function formulaTokenAt(
  line: string,
  from: number,
  open: FormulaOpen,
): { kind: FormulaTokenKind; to: number; open: FormulaOpen } {
  if (open === 'comment') return restOfComment(line, from);
  if (open === 'text') return restOfText(line, from);
  // Searches after the opening mark, because "/*/" does not close itself.
  if (line.startsWith(COMMENT_START, from)) return restOfComment(line, from + COMMENT_START.length);
  if (line[from] === '"') return restOfText(line, from + 1);

  const nameEnd = endOf(NAME, line, from);
  if (nameEnd !== null) {
    return { kind: kindOfName(line.slice(from, nameEnd), line, nameEnd), to: nameEnd, open: null };
  }
  for (const [kind, pattern] of PLAIN_WORDS) {
    const to = endOf(pattern, line, from);
    if (to !== null) return { kind, to, open: null };
  }
  return { kind: 'unknown', to: from + String.fromCodePoint(line.codePointAt(from)!).length, open: null };
}

const COMMENT_START = '/*';
const COMMENT_END = '*/';
const BOOLEANS = ['true', 'false'];
const KEYWORDS = ['prop', 'current'];
const WORD_OPERATORS = ['and', 'or', 'not'];

// The flag `y` makes each pattern match only at `lastIndex`.
const NAME = /[\p{L}_][\p{L}\p{N}_]*/uy;
const CALLED = /\s*\(/y;
const PLAIN_WORDS: [FormulaTokenKind, RegExp][] = [
  ['blank', /\s+/y],
  ['number', /[0-9]+(?:\.[0-9]+)?/y],
  ['operator', /==|!=|>=|<=|&&|\|\||[-+*/%^<>!?:]/y],
  ['bracket', /[()[\]]/y],
  ['separator', /[,.]/y],
];

function endOf(pattern: RegExp, line: string, from: number): number | null {
  pattern.lastIndex = from;
  return pattern.test(line) ? pattern.lastIndex : null;
}

function kindOfName(name: string, line: string, end: number): FormulaTokenKind {
  if (BOOLEANS.includes(name)) return 'boolean';
  if (KEYWORDS.includes(name)) return 'keyword';
  if (endOf(CALLED, line, end) !== null) return 'function';
  return WORD_OPERATORS.includes(name) ? 'operator' : 'name';
}

function restOfComment(line: string, from: number) {
  const end = line.indexOf(COMMENT_END, from);
  return end < 0
    ? ({ kind: 'comment', to: line.length, open: 'comment' } as const)
    : ({ kind: 'comment', to: end + COMMENT_END.length, open: null } as const);
}

function restOfText(line: string, from: number) {
  for (let at = from; at < line.length; at += line[at] === '\\' ? 2 : 1) {
    if (line[at] === '"') return { kind: 'text', to: at + 1, open: null } as const;
  }
  return { kind: 'text', to: line.length, open: 'text' } as const;
}
