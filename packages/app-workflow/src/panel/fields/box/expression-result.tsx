import { cn } from '@velmora/core/look/cn';
import { drawnText } from '@velmora/core/custom-table/field-input/long-text';
import { BODY_CLASS, expressionResult } from '@velmora/core/workflow/node-form/expression/expression-result';
import { TIP_WORDS, tipFor } from '@velmora/core/workflow/node-form/expression/expression-tip';

interface ExpressionResultProps {
  value: unknown;
  error: string | undefined;
  loading: boolean;
  /** The typed text. */
  body: string;
  hasInput: boolean;
}

/** Lies over what follows, so that the form never moves while somebody types. A press on it takes it away. */
export function ExpressionResult({ value, error, loading, body, hasInput }: ExpressionResultProps) {
  const { kind, text, note } = expressionResult(value, error, loading);
  return (
    <div
      data-test="expression-result"
      className="absolute inset-x-0 top-full z-20 mt-1 overflow-hidden rounded-md border border-line bg-surface-2 text-sm shadow-lg"
    >
      <div className="max-h-40 overflow-y-auto px-2.5 py-2">
        <p className="text-xs text-muted">運算結果</p>
        <p className={cn('break-words whitespace-pre-wrap', BODY_CLASS[kind])}>{drawnText(text)}</p>
        {note !== '' && <p className="text-muted">{note}</p>}
      </div>
      <p className="border-t border-line bg-surface-4 px-2.5 py-2 text-xs text-muted">
        <b className="font-semibold">提示：</b>
        {TIP_WORDS[tipFor(hasInput, body)]}
      </p>
    </div>
  );
}
