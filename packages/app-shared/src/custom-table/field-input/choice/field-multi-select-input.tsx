/*
 * Turns the stored value into the list of picked choices for a checkbox group, and turns each new
 * list back into its stored form before it is reported.
 */
import {
  multiSelectPillsOf,
  multiSelectValueOf,
  pickedOptionsValue,
  withOptionLocks,
} from '@velmora/core/custom-table/field-input/option-values';
import { CheckboxGroup } from '@velmora/ui/form/choices/checkbox-group';
import type { FieldKindProps } from '../field-input-props';

/** The input of a 選項 field with several values. */
export function FieldMultiSelectInput({ field, value, readonly, editableOptions, onChange }: FieldKindProps) {
  // `readonly` is not given to the group itself. It acts only through the options, as
  // `editableOptions` does.
  return (
    <CheckboxGroup
      aria-label={field.name}
      value={multiSelectValueOf(value)}
      options={withOptionLocks(multiSelectPillsOf(field, readonly), editableOptions)}
      onValueChange={(picked) => onChange(pickedOptionsValue(picked))}
    />
  );
}
