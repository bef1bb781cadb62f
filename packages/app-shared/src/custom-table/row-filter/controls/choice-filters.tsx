/*
 * Offers the row filter controls whose choices are known without a search: on or off, empty or not
 * empty, and the options of a select field. Each control shows the given filter only if it has the
 * control's own kind, and otherwise appears unset. A pick is turned into a filter by
 * `lineFilterOf` and handed to `onChange`, so the controls keep no state of their own.
 */
import { checkboxWords } from '@velmora/core/custom-table/field-input/checkbox-words';
import { selectOptionsOf } from '@velmora/core/custom-table/field-input/option-values';
import { lineFilterOf } from '@velmora/core/custom-table/row-filter/line-filter';
import { ROW_FILTER_WORDS } from '@velmora/core/custom-table/row-filter/row-filter-words';
import { ComboboxMultiSelect } from '@velmora/ui/form/combobox/combobox-multi-select';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import type { FilterControlProps } from './filter-control-props';

/** The choices have the labels that the field shows beside its checkbox. */
export function CheckboxFieldFilter({ line, value, onChange }: FilterControlProps) {
  // The labels come from the field, so a line without one shows nothing.
  if (!line.field) return null;
  const words = checkboxWords(line.field);
  return (
    <SelectGroup
      aria-label={line.name}
      value={value?.kind === 'checkbox' ? value.is : null}
      options={[
        { value: 'on', label: words.on },
        { value: 'off', label: words.off },
      ]}
      placeholder={ROW_FILTER_WORDS.noLimit}
      clearable
      onChange={(is) =>
        onChange(is ? lineFilterOf(line, 'checkbox', { is: is === 'on' ? 'on' : 'off' }) : null)
      }
    />
  );
}

/**
 * Also used by the condition select of a filter line, so a change here shows up in both places.
 */
export const PRESENCE_CHOICES = [
  { value: 'empty', label: ROW_FILTER_WORDS.empty },
  { value: 'notEmpty', label: ROW_FILTER_WORDS.notEmpty },
] as const;

/**
 * Needs only the line and not its field, unlike the other two controls.
 */
export function PresenceFieldFilter({ line, value, onChange }: FilterControlProps) {
  return (
    <SelectGroup
      aria-label={line.name}
      value={value?.kind === 'presence' ? value.presence : null}
      options={PRESENCE_CHOICES}
      placeholder={ROW_FILTER_WORDS.noLimit}
      clearable
      onChange={(picked) => {
        // Finding the choice narrows the picked value to the two known ones. A cleared select
        // matches neither, so the filter becomes null.
        const choice = PRESENCE_CHOICES.find((one) => one.value === picked);
        onChange(choice ? lineFilterOf(line, 'presence', { presence: choice.value }) : null);
      }}
    />
  );
}

/**
 * Removing the last option does not send null from here: `lineFilterOf` gets an empty `ids` list
 * and decides what that means.
 */
export function OptionFieldFilter({ line, value, onChange }: FilterControlProps) {
  if (!line.field) return null;
  return (
    <ComboboxMultiSelect
      aria-label={line.name}
      value={value?.kind === 'option' ? value.ids : []}
      options={selectOptionsOf(line.field)}
      placeholder={ROW_FILTER_WORDS.noLimit}
      onChange={(ids) => onChange(lineFilterOf(line, 'option', { ids: ids.map(String) }))}
    />
  );
}
