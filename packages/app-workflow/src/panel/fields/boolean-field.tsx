/*
 * Shows a field as a toggle. Its state is worked out from the stored value and the field's
 * default, which goes through the same conversion first.
 */
import { switchIsOn } from '@velmora/core/workflow/node-form/field-values';
import { Toggle } from '@velmora/ui/form/choices/toggle';
import { useFieldId } from './field-id';
import type { FieldProps } from './field-props';

export function BooleanField({ field, value, onChange, disabled }: FieldProps) {
  return (
    <Toggle
      id={useFieldId(field)}
      aria-label={field.label}
      pressed={switchIsOn(value, switchIsOn(field.default))}
      disabled={disabled}
      onPressedChange={onChange}
    />
  );
}
