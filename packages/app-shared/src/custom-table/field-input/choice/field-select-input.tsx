/*
 * Offers the field's choices in a select while the value may be changed, and otherwise draws just
 * the picked choice as a pill. Both ways look the value up in the same option list.
 */
import {
  isSelectLocked,
  selectOptionsOf,
  withOptionLocks,
} from '@velmora/core/custom-table/field-input/option-values';
import { cn } from '@velmora/core/look/cn';
import { PILL_CLASS } from '@velmora/core/form/popup-look';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import type { FieldKindProps } from '../field-input-props';
import { ShownValue } from '../shown-value';

/** The input of a 選項 field with one value. */
export function FieldSelectInput({
  field,
  value,
  readonly,
  inGrid,
  editableOptions,
  onChange,
}: FieldKindProps) {
  const options = selectOptionsOf(field);
  // `readonly` alone does not decide this. With `editableOptions` ['a'], a stored 'b' locks the
  // field too, because picking anything else would remove 'b'.
  if (isSelectLocked(readonly, value, editableOptions)) {
    // A value that matches no option finds nothing, and the box stays empty.
    const picked = options.find((option) => option.value === value);
    return (
      <ShownValue inGrid={inGrid} className="flex items-center">
        {picked && <span className={cn(PILL_CLASS, picked.pillClass)}>{picked.label}</span>}
      </ShownValue>
    );
  }
  return (
    <SelectGroup
      aria-label={field.name}
      value={typeof value === 'string' ? value : null}
      options={withOptionLocks(options, editableOptions)}
      clearable
      onChange={(picked) => {
        // The select also reports a pick that changes nothing.
        if (picked !== value) onChange(picked);
      }}
    />
  );
}
