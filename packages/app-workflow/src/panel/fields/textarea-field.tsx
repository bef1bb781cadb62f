/*
 * Shows a text value in a multi-line box, four rows high unless the field sets its own number, and
 * passes edits straight to `onChange`.
 */
import { cellText } from '@velmora/core/workflow/node-form/cell-text';
import { Textarea } from '@velmora/ui/form/text-box/textarea';
import { useFieldId } from './field-id';
import type { FieldProps } from './field-props';

export function TextareaField({ field, value, onChange, disabled }: FieldProps) {
  return (
    <Textarea
      id={useFieldId(field)}
      rows={field.rows ?? 4}
      value={cellText(value)}
      disabled={disabled}
      onChange={onChange}
    />
  );
}
