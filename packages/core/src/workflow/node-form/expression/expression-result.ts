import { isRecord } from '../../../value/is-record';
import { drawnJson } from '../../../json/readable-json';
import { cellText } from '../cell-text';

export interface ExpressionResult {
  kind: 'error' | 'waiting' | 'value';
  text: string;
  /** An explanation for results that would otherwise look empty. */
  note: string;
}

/** The text colour for each kind of result. */
export const BODY_CLASS: Record<ExpressionResult['kind'], string> = {
  error: 'text-danger-ink',
  waiting: 'text-muted',
  value: 'text-ink',
};

/** The result that is shown under an expression. `value` is undefined until the site has calculated it. */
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
