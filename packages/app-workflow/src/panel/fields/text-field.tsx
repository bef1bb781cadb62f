import { cellText } from '@velmora/core/workflow/node-form/cell-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { useFieldId } from './field-id';
import type { FieldProps } from './field-props';

/** A text that is never an Expression, even if it starts with "=". */
export function TextField({ field, value, onChange, disabled }: FieldProps) {
  return (
    <TextInput
      id={useFieldId(field)}
      value={cellText(value)}
      placeholder={cellText(field.default)}
      disabled={disabled}
      onChange={onChange}
    />
  );
}
