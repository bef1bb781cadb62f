/*
 * Draws a yes-or-no field as a switch or a checkbox, whichever `checkbox_style` asks for, with the
 * words for the current state beside it in the same label.
 */
import { checkboxWords } from '@velmora/core/custom-table/field-input/checkbox-words';
import { Checkbox } from '@velmora/ui/form/choices/checkbox';
import { Toggle } from '@velmora/ui/form/choices/toggle';
import type { FieldKindProps } from '../field-input-props';

export function FieldCheckboxInput({ field, value, readonly, onChange }: FieldKindProps) {
  // Only the boolean `true` counts as on. Null, 1 and 'true' are all drawn as off.
  const isOn = value === true;
  const words = checkboxWords(field);
  const control = { 'aria-label': field.name, disabled: readonly };
  return (
    <label className="inline-flex min-h-8.5 items-center gap-2 text-sm">
      {field.checkbox_style === 'toggle' ? (
        <Toggle {...control} pressed={isOn} onPressedChange={onChange} />
      ) : (
        <Checkbox {...control} checked={isOn} onCheckedChange={onChange} />
      )}
      {isOn ? words.on : words.off}
    </label>
  );
}
