import { isPlainRecord } from '../../value/is-plain-record';
import { textOrNull } from '../../text/text-or-null';
import { unknownValueText } from './unknown-value-text';

/** The value of a 公式 field as the site answers it. Null for an empty result, and while it cannot be worked out. */
export type FormulaFieldValue =
  | { type: 'text'; words: string; spans?: unknown[] }
  | { type: 'boolean'; value: boolean; words: string }
  | { type: 'number' | 'date' | 'person' | 'row'; words: string }
  | { type: 'list'; words: string[] };

export type FormulaResultType = FormulaFieldValue['type'];

/** A run of a text with one look. */
export interface FormulaSpan {
  text: string;
  bold: boolean;
  italic: boolean;
  underline: boolean;
  strike: boolean;
  code: boolean;
  color: string | null;
  background: string | null;
  /** Not checked yet. `formulaSpanLink` returns it only if a page may open it. */
  link: string | null;
}

export type FormulaValueDrawing =
  | { kind: 'empty' }
  /** Without spans, the text alone is drawn. */
  | { kind: 'text'; text: string; spans: FormulaSpan[] | null }
  /** A locked box beside its words. */
  | { kind: 'checkbox'; checked: boolean; words: string }
  | { kind: 'words'; text: string }
  | { kind: 'list'; items: string[] };

type Value = Record<string, unknown>;

/** Returns null for a value that does not have the shape of its type. */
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

/** Null when a run cannot be read. Then the plain text is drawn, because the other runs would lack some words. */
function spansOf(runs: unknown[]): FormulaSpan[] | null {
  const spans = runs.map(spanOf);
  return spans.every((span) => span !== null) ? spans : null;
}
