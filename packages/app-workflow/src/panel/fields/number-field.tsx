import { cellText } from '@velmora/core/workflow/node-form/cell-text';
import { numberFromText } from '@velmora/core/workflow/node-form/field-values';
import { TextInput } from '@velmora/ui/form/text-input';
import { useFieldId } from './field-id';
import type { FieldProps } from './field-props';

export function NumberField({ field, value, onChange, disabled }: FieldProps) {
  return (
    <TextInput
      id={useFieldId(field)}
      type="number"
      number
      min={field.min}
      max={field.max}
      step={field.step}
      value={typeof value === 'number' ? value : cellText(value)}
      disabled={disabled}
      onChange={(typed) => onChange(numberFromText(String(typed)))}
    />
  );
}
