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

/** What a line's end cuts off and the next line goes on with. */
export type FormulaOpen = 'comment' | 'text' | null;

export interface FormulaToken {
  kind: FormulaTokenKind;
  from: number;
  to: number;
}

/** The words of a whole formula without its blanks, and what its end leaves open. */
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
 * The word at `from` of one line. `open` is what the word before left open, for a line's first word what the
 * line before did. No word is empty.
 */
export function formulaTokenAt(
  line: string,
  from: number,
  open: FormulaOpen,
): { kind: FormulaTokenKind; to: number; open: FormulaOpen } {
  if (open === 'comment') return restOfComment(line, from);
  if (open === 'text') return restOfText(line, from);
  // Past the opening mark first: "/*/" does not close itself.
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

// Sticky: each pattern is matched at the asked place alone.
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
