import { isRecord } from '../../../value/is-record';
import { drawnJson } from '../../../json/readable-json';
import { cellText } from '../cell-text';

export interface ExpressionResult {
  kind: 'error' | 'waiting' | 'value';
  text: string;
  /** Tells apart results that would otherwise look like none. */
  note: string;
}

/** The colour of the result by its kind. */
export const BODY_CLASS: Record<ExpressionResult['kind'], string> = {
  error: 'text-danger-ink',
  waiting: 'text-muted',
  value: 'text-ink',
};

/** What the panel under an Expression shows. `value` is undefined until the site has worked it out. */
export function expressionResult(
  value: unknown,
  error: string | null | undefined,
  isLoading: boolean,
): ExpressionResult {
  if (error) return { kind: 'error', text: error, note: '' };
  if (value === undefined) return { kind: 'waiting', text: isLoading ? '計算中…' : '還沒有結果。', note: '' };
  if (value === null) return { kind: 'value', text: 'null', note: '（沒有值）' };
  const text = isRecord(value) ? drawnJson(value) : cellText(value);
  return { kind: 'value', text, note: value === '' ? '（空字串）' : '' };
}
