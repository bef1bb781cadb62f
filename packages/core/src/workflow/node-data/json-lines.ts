import { cutText } from '../../text/cut-text';
import { LongNumber, printExactJson } from '../../json/long-number';
import { isRecord } from '../../value/is-record';
import type { DataPath } from './data-path';

export interface JsonLine {
  depth: number;
  /** The key in JSON with a colon. Empty for an element of a list and for a closing bracket. */
  key: string;
  text: string;
  kind: 'bracket' | 'text' | 'number' | 'word';
  comma: boolean;
  /**
   * The path that is inserted when the key is dragged. Null if it cannot be dragged. `valuePath` is the same for the
   * value.
   */
  keyPath: DataPath | null;
  valuePath: DataPath | null;
}

export interface JsonView {
  lines: readonly JsonLine[];
  /** Whether only the beginning of the data is included. */
  cut: boolean;
}

export const MOST_LINES = 1000;
/** In UTF-16 code units. The browser lays out a whole text at once, so a very long one would freeze the page. */
const LONGEST_TEXT = 5000;
const MOST_TEXT = 200_000;

interface Value extends Pick<JsonLine, 'depth' | 'key' | 'comma' | 'keyPath'> {
  value: unknown;
  path: DataPath;
}

/** Converts the items to lines of JSON. Unless lines are left out, the shown text can be copied as valid JSON. */
export function jsonLines(items: readonly unknown[], mostLines = MOST_LINES): JsonView {
  // The path of a value begins within its item, because `$json` is always the current item.
  const values = innerOf(items, [], 1).map((item) => ({ ...item, path: [] }));
  const whole = { depth: 0, key: '', comma: false, keyPath: null, valuePath: null };
  const [first, ...rest] = inBrackets('[]', values, whole);
  const lines = [first];
  // The remaining values in reverse order. This is a loop because data may be nested too deeply for a recursive
  // function.
  const left = rest.toReversed();
  let textLeft = MOST_TEXT;
  let isCut = false;

  while (left.length > 0 && lines.length < mostLines && textLeft > 0) {
    const next = left.pop()!;
    const [line, ...inner] = 'value' in next ? written(next) : [next];
    lines.push(line);
    for (const each of inner.toReversed()) left.push(each);
    textLeft -= line.key.length + line.text.length;
    isCut ||= 'value' in next && (isTooLong(next.value) || next.key.length > LONGEST_TEXT);
  }
  return { lines, cut: isCut || left.length > 0 };
}

type Written = [line: JsonLine, ...inner: (Value | JsonLine)[]];

function written({ value, path, ...place }: Value): Written {
  if (!isRecord(value)) return [{ ...place, text: jsonText(value), kind: kindOf(value), valuePath: path }];
  const brackets = Array.isArray(value) ? '[]' : '{}';
  return inBrackets(brackets, innerOf(value, path, place.depth + 1), { ...place, valuePath: path });
}

function inBrackets(brackets: string, inner: Value[], place: Omit<JsonLine, 'text' | 'kind'>): Written {
  const [start = '', end = ''] = brackets;
  const line = { ...place, kind: 'bracket' } as const;
  if (inner.length === 0) return [{ ...line, text: brackets }];
  const opening = { ...line, text: start, comma: false, valuePath: null };
  return [opening, ...inner, { ...line, text: end, key: '', keyPath: null, valuePath: null }];
}

/**
 * The elements or properties of a value. Those after the highest number of lines are left out, because they are never
 * shown.
 */
function innerOf(value: object, path: DataPath, depth: number): Value[] {
  const isList = Array.isArray(value);
  const keys = isList ? [] : Object.keys(value);
  const count = isList ? value.length : keys.length;
  return Array.from({ length: Math.min(count, MOST_LINES) }, (_, at) => {
    const step = isList ? at : keys[at]!;
    const innerPath = [...path, step];
    return {
      value: (value as Record<string | number, unknown>)[step],
      path: innerPath,
      depth,
      key: isList ? '' : `${jsonText(step)}:`,
      keyPath: isList ? null : innerPath,
      comma: at < count - 1,
    };
  });
}

const isTooLong = (value: unknown) => typeof value === 'string' && value.length > LONGEST_TEXT;

const jsonText = (value: unknown) =>
  printExactJson(typeof value === 'string' ? cutText(value, LONGEST_TEXT, '…') : value) ?? 'null';

function kindOf(value: unknown): JsonLine['kind'] {
  if (typeof value === 'string') return 'text';
  return typeof value === 'number' || value instanceof LongNumber ? 'number' : 'word';
}

/** The beginning of a value on one line, without reading the rest of it. */
export function jsonStart(value: unknown, mostLines: number): string {
  const { lines } = jsonLines([value], mostLines);
  const inner = lines.slice(1).filter(({ depth }) => depth > 0);
  return inner.map(({ key, text, comma }) => (key && `${key} `) + text + (comma ? ', ' : '')).join('');
}
