import { drawnStart, LONGEST_DRAWN } from '../text/cut-text';
import { isRecord } from '../value/is-record';
import { printExactJson } from './long-number';
import { parsedJson } from './parsed-json';
import { replaceHiddenCharacters } from '../text/visible-text';

/** Data nested deeper than this is not broken into lines, because the indents would make the text many times longer. */
const DEEPEST_INDENT = 20;

const TOKEN = /"(?:[^"\\]+|\\.)*"|\{\s*\}|\[\s*\]|[{}[\],:]|[^\s{}[\],:"]+/g;

/**
 * Data as indented JSON, complete and of any depth. Characters that are invisible or turn the reading direction are
 * written as escapes.
 */
export const readableJson = (data: unknown): string => inLines(compactJson(data), Number.POSITIVE_INFINITY);

/** The start of `readableJson`, short enough to be drawn. */
export const drawnJson = (data: unknown): string => drawnJsonText(compactJson(data));

/**
 * The start of a text, short enough to be drawn. JSON is indented as in `readableJson`, and any other text only
 * shortened.
 */
export function drawnJsonText(text: string): string {
  // Only the start is drawn, so a text of megabytes is not parsed.
  const isJson = text.length <= 20 * LONGEST_DRAWN && isRecord(parsedJson(text));
  return drawnStart(isJson ? inLines(text, LONGEST_DRAWN) : text);
}

/** Works on the text, because parsing it would round long ids and reorder numeric keys. */
function inLines(json: string, longest: number): string {
  const written: string[] = [];
  let length = 0;
  let depth = 0;
  const newLine = () => (depth <= DEEPEST_INDENT ? `\n${'  '.repeat(depth)}` : '');
  for (const [token] of json.matchAll(TOKEN)) {
    let line = token;
    if (token === '{' || token === '[') {
      depth += 1;
      line += newLine();
    } else if (token === '}' || token === ']') {
      const isOnItsLine = depth <= DEEPEST_INDENT;
      depth -= 1;
      if (isOnItsLine) line = newLine() + token;
    } else if (token === ',') line += newLine();
    else if (token === ':') line = ': ';
    // Turns \u escapes back into characters, so that Chinese can be read.
    else if (token.includes('\\')) line = JSON.stringify(JSON.parse(token));
    written.push(line);
    length += line.length;
    if (length > longest) break;
  }
  return replaceHiddenCharacters(written.join(''), asEscape);
}

const asEscape = (hidden: string) =>
  Array.from(
    { length: hidden.length },
    (_, at) => `\\u${hidden.charCodeAt(at).toString(16).padStart(4, '0')}`,
  ).join('');

/** Data of any depth as JSON on one line. */
export function compactJson(data: unknown): string {
  try {
    return printExactJson(data) ?? 'null';
  } catch {
    // `JSON.stringify` is recursive, and has overflowed the stack.
    return deepJsonOf(data);
  }
}

function deepJsonOf(data: unknown): string {
  const written: string[] = [];
  const left: ({ value: unknown } | string)[] = [{ value: data }];
  while (left.length > 0) {
    const next = left.pop()!;
    if (typeof next === 'string') written.push(next);
    else if (!isRecord(next.value)) written.push(printExactJson(next.value) ?? 'null');
    else {
      const isList = Array.isArray(next.value);
      const inner = Object.entries(next.value).flatMap(([key, held], at) => [
        (at > 0 ? ',' : '') + (isList ? '' : `${JSON.stringify(key)}:`),
        { value: held },
      ]);
      written.push(isList ? '[' : '{');
      left.push(isList ? ']' : '}');
      for (const each of inner.toReversed()) left.push(each);
    }
  }
  return written.join('');
}
