/*
 * Renders the text below the formula editor: help for the function being pointed at, the outcome
 * of the check and a preview of the result. Everything comes from props, and `check.state` decides
 * which line is shown, so the check line and the preview cannot disagree.
 */
import { UNTITLED_ROW } from '@velmora/core/custom-data/row/row-label';
import type { FormulaCheck } from '@velmora/core/custom-table/formula/formula-check';
import type { FormulaFunction } from '@velmora/core/custom-table/formula/formula-endpoints';
import { FORMULA_WORDS, formulaProblemLine } from '@velmora/core/custom-table/formula/formula-words';
import { StatusText } from '@velmora/ui/form/status-text';
import { FieldFormulaInput } from '../../field-input/formula/field-formula-input';

/**
 * Without an example the last paragraph is left out. An empty `example_result` is replaced by the
 * words for an empty value, so the arrow does not point at nothing.
 */
export const FunctionHelp = ({ signature, summary, example, example_result: result }: FormulaFunction) => (
  <div className="rounded-md bg-surface-4 px-2.5 py-2 text-xs">
    <p className="font-mono">{signature}</p>
    <p className="mt-1 text-muted">{summary}</p>
    {example && (
      <p className="mt-1 text-muted">
        {FORMULA_WORDS.example} <span className="font-mono text-ink">{example}</span> →{' '}
        <span className="font-mono text-ink">{result || FORMULA_WORDS.emptyValue}</span>
      </p>
    )}
  </div>
);

/** Shows the result of the site's check of the formula. */
export function CheckLine({ check }: { check: FormulaCheck }) {
  const isWrong = check.state === 'problem';
  return (
    <StatusText role="status" tone={isWrong ? 'error' : 'muted'}>
      {lineOf(check)}
    </StatusText>
  );
}

function lineOf(check: FormulaCheck): string | null {
  switch (check.state) {
    case 'saved':
      return null;
    case 'empty':
      return FORMULA_WORDS.empty;
    case 'checking':
      return FORMULA_WORDS.checking;
    case 'ok':
      return `結果：${check.answer.result_label}`;
    case 'problem':
      // A problem found in the formula comes first, because it can be described. Without one there
      // is only the reason for the missing answer: refused, or not checked, as when the device is
      // offline.
      if (check.answer?.problem) return formulaProblemLine(check.answer.problem);
      return check.isRefused ? FORMULA_WORDS.refused : FORMULA_WORDS.unchecked;
  }
}

export function PreviewLine({ check }: { check: FormulaCheck }) {
  // Even a correct formula can come without a preview. In the preview, a title of spaces only
  // trims to an empty string and falls back to `UNTITLED_ROW`, while values such as 0 or false are
  // still shown, since only null and undefined count as empty.
  const preview = check.state === 'ok' ? check.answer.preview : null;
  if (!preview) return null;
  return (
    <div className="flex flex-wrap items-baseline gap-x-1 text-sm">
      <span className="text-muted">預覽（{preview.row_title?.trim() || UNTITLED_ROW}）：</span>
      {preview.value == null ? FORMULA_WORDS.emptyValue : <FieldFormulaInput value={preview.value} />}
    </div>
  );
}
