import { cutAt } from '../files/cut-at';

export interface SearchQuery {
  readonly query: string;
  readonly regex: boolean;
}

export interface MatchedLine {
  /** The line's number, counted from 1. */
  readonly line: number;
  readonly text: string;
  readonly cut?: true;
}

export type LineTest = (line: string) => boolean;

/**
 * Returns the test for a line. A plain text ignores case, a regular expression does not. Throws for an invalid
 * regular expression.
 */
export function lineTest({ query, regex }: SearchQuery): LineTest {
  if (regex) {
    const expression = new RegExp(query, 'u');
    return (line) => expression.test(line);
  }
  const lowerCase = query.toLowerCase();
  return (line) => line.toLowerCase().includes(lowerCase);
}

export function matchLines(
  text: string,
  test: LineTest,
  most: number,
  mostCharacters: number,
): MatchedLine[] {
  const matches: MatchedLine[] = [];
  for (const [index, line] of text.split(/\r?\n/).entries()) {
    if (matches.length >= most) break;
    if (!test(line)) continue;
    const shown = cutAt(line, mostCharacters);
    matches.push({ line: index + 1, text: shown, ...(shown.length < line.length && { cut: true }) });
  }
  return matches;
}
