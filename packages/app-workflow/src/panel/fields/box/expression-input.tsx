/*
 * Edits an Expression without its leading sign: the sign is taken off for the input and put back
 * on each change. The result panel is placed inside the same relative box, and it exists only
 * while that box has the focus and the field is enabled.
 */
import { bodyOf } from '@velmora/core/workflow/node-form/expression/expression-value';
import { useState } from 'react';
import type { FieldProps } from '../field-props';
import { ExpressionResult } from './expression-result';
import { FieldBox } from './field-box';

export interface ExpressionInputProps extends Pick<
  FieldProps,
  'field' | 'value' | 'onChange' | 'preview' | 'previewLoading' | 'hasInput' | 'disabled'
> {
  error?: string | undefined;
  autofocus?: boolean;
}

/**
 * An input for an Expression, without the "=" that marks it in the graph. While the person types, the result is shown
 * below.
 */
export function ExpressionInput({
  field,
  value,
  onChange,
  preview,
  error,
  previewLoading,
  hasInput,
  disabled,
  autofocus,
}: ExpressionInputProps) {
  // In React, focus and blur events bubble, so the wrapper notices them from whichever editor the
  // box currently shows.
  const [hasFocus, setHasFocus] = useState(false);
  // A stored "={{ $json.name }}" is edited as "{{ $json.name }}". Emptying the input therefore
  // stores "=", not an empty text.
  const body = bodyOf(value);
  return (
    <div className="relative" onFocus={() => setHasFocus(true)} onBlur={() => setHasFocus(false)}>
      <FieldBox
        field={field}
        value={body}
        onChange={(text) => onChange(`=${text}`)}
        isExpression
        placeholder="{{ $json.欄位名稱 }}"
        disabled={disabled}
        autofocus={autofocus}
      />
      {hasFocus && !disabled && (
        <ExpressionResult
          value={preview}
          error={error}
          loading={previewLoading}
          body={body}
          hasInput={hasInput}
        />
      )}
    </div>
  );
}
