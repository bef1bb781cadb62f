import { cellText } from '@velmora/core/workflow/node-form/cell-text';
import { NumberBox } from './box/number-box';
import { useFieldId } from './field-id';
import type { FieldProps } from './field-props';

export const NumberField = ({ field, value, onChange, disabled }: FieldProps) => (
  <NumberBox
    id={useFieldId(field)}
    min={field.min}
    max={field.max}
    step={field.step}
    value={typeof value === 'number' ? value : cellText(value)}
    disabled={disabled}
    onChange={onChange}
  />
);
