/*
 * Renders a field whose choices are listed in the field itself, as a select or, for several
 * choices, as checkboxes. Both turn the saved value into picked choices with `pickedChoices` and
 * hand a complete new value to `onChange`.
 */
import { shownChoice, withPickedChoice } from '@velmora/core/workflow/node-form/choices/saved-choice';
import { choiceOf, pickedChoices, toggledChoices } from '@velmora/core/workflow/node-form/field-values';
import { CheckboxGroup } from '@velmora/ui/form/choices/checkbox-group';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { useFieldId } from './field-id';
import type { FieldProps } from './field-props';

export const SelectField = (props: FieldProps) =>
  props.field.multiple ? <PickMany {...props} /> : <PickOne {...props} />;

/**
 * The graph may contain the choice in several formats, such as a number as text. A new choice is saved in the same
 * format.
 */
function PickOne({ field, value, onChange, disabled }: FieldProps) {
  const keepsNumbers = field.numeric === true || field.rowChoices !== undefined;
  // `pickedChoices` returns a list, of which the select takes the first. An empty list leaves
  // `picked` undefined.
  const [picked] = pickedChoices(shownChoice(value, field), keepsNumbers);
  return (
    <SelectGroup
      id={useFieldId(field)}
      aria-label={field.label}
      value={picked}
      options={field.options}
      disabled={disabled}
      onChange={(choice) => onChange(withPickedChoice(value, field, choice))}
    />
  );
}

function PickMany({ field, value, onChange, disabled }: FieldProps) {
  const { label, options = [], numeric } = field;
  const picked = pickedChoices(value, numeric);
  const ticked = picked.map(String);
  return (
    <CheckboxGroup
      aria-label={label}
      value={ticked}
      options={options.map((option) => ({ value: String(option.value), label: option.label }))}
      disabled={disabled}
      onValueChange={(next) => {
        // The group reports the whole new list, but `toggledChoices` takes one choice. With '1'
        // and '2' ticked and a new list of only '2', nothing was added and '1' is missing, so '1'
        // was pressed.
        const pressed =
          next.find((each) => !ticked.includes(each)) ?? ticked.find((each) => !next.includes(each));
        const option = options.find((each) => String(each.value) === pressed);
        // A pressed text that matches no option changes nothing.
        if (option) onChange(toggledChoices(picked, choiceOf(option.value, numeric)));
      }}
    />
  );
}
