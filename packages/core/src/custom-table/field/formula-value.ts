import { isPlainRecord } from '../../value/is-plain-record';
import { textOrNull } from '../../text/text-or-null';
import { unknownValueText } from './unknown-value-text';

/** The value of a 公式 field as the site sends it. Null if the result is empty, or if it cannot be calculated. */
export type FormulaFieldValue =
  | { type: 'text'; words: string; spans?: unknown[] }
  | { type: 'boolean'; value: boolean; words: string }
  | { type: 'number' | 'date' | 'person' | 'row'; words: string }
  | { type: 'list'; words: string[] };

export type FormulaResultType = FormulaFieldValue['type'];

/** A part of a text with its formatting. */
export interface FormulaSpan {
  text: string;
  bold: boolean;
  italic: boolean;
  underline: boolean;
  strike: boolean;
  code: boolean;
  color: string | null;
  background: string | null;
  /** Not checked yet. Use `formulaSpanLink`, which returns it only if it is safe to open. */
  link: string | null;
}

export type FormulaValueDrawing =
  | { kind: 'empty' }
  /** If there are no spans, the plain text is shown. */
  | { kind: 'text'; text: string; spans: FormulaSpan[] | null }
  /** A read-only check box with a text beside it. */
  | { kind: 'checkbox'; checked: boolean; words: string }
  | { kind: 'words'; text: string }
  | { kind: 'list'; items: string[] };

type Value = Record<string, unknown>;

/** Returns null for a value that does not match its type. */
type Drawing = (value: Value) => FormulaValueDrawing | null;

const asWords: Drawing = ({ words }) => (typeof words === 'string' ? { kind: 'words', text: words } : null);

const DRAWINGS: Record<FormulaResultType, Drawing> = {
  text: ({ words, spans }) =>
    typeof words === 'string'
      ? { kind: 'text', text: words, spans: Array.isArray(spans) ? spansOf(spans) : null }
      : null,
  boolean: ({ value, words }) =>
    typeof value === 'boolean' ? { kind: 'checkbox', checked: value, words: textOrNull(words) ?? '' } : null,
  number: asWords,
  date: asWords,
  person: asWords,
  row: asWords,
  list: ({ words }) =>
    Array.isArray(words) && words.every((item) => typeof item === 'string')
      ? { kind: 'list', items: words }
      : null,
};

export function formulaValueDrawing(value: unknown): FormulaValueDrawing {
  const drawing = isPlainRecord(value) ? drawingOf(value.type)?.(value) : null;
  if (drawing) return drawing;
  const text = unknownValueText(value);
  return text === '' ? { kind: 'empty' } : { kind: 'words', text };
}

export function spanOf(run: unknown): FormulaSpan | null {
  if (!isPlainRecord(run) || typeof run.text !== 'string') return null;
  return {
    text: run.text,
    bold: run.bold === true,
    italic: run.italic === true,
    underline: run.underline === true,
    strike: run.strike === true,
    code: run.code === true,
    color: textOrNull(run.color),
    background: textOrNull(run.background),
    link: textOrNull(run.link),
  };
}

const drawingOf = (type: unknown): Drawing | null =>
  typeof type === 'string' && Object.hasOwn(DRAWINGS, type) ? DRAWINGS[type as FormulaResultType] : null;

/** Null if a span is broken. The plain text is then shown, because the other spans would be incomplete. */
function spansOf(runs: unknown[]): FormulaSpan[] | null {
  const spans = runs.map(spanOf);
  return spans.every((span) => span !== null) ? spans : null;
}
