/*
 * Joins a number input to its node field, with the message for numbers out of range. A value that
 * is not a number goes through cellText, so it is shown as text.
 */
import { cellText } from '@velmora/core/workflow/node-form/cell-text';
import { NumberBox } from './box/number-box';
import { useFieldId } from './field-id';
import type { FieldProps } from './field-props';

/**
 * Only undefined means no bound, so a min of 0 counts. 1 and 10 give 請輸入 1 到 10 的數字.
 */
function rangeProblem({ min, max }: FieldProps['field']): string {
  if (min === undefined) return `請輸入 ${max} 以下的數字`;
  return max === undefined ? `請輸入 ${min} 以上的數字` : `請輸入 ${min} 到 ${max} 的數字`;
}

export const NumberField = ({ field, value, onChange, disabled }: FieldProps) => (
  <NumberBox
    id={useFieldId(field)}
    min={field.min}
    max={field.max}
    step={field.step}
    rangeProblem={rangeProblem(field)}
    value={typeof value === 'number' ? value : cellText(value)}
    disabled={disabled}
    onChange={onChange}
  />
);
