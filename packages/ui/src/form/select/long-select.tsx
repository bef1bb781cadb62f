import { clearedValue, EMPTY_ROW, rowValueOf, toRowValue } from '@velmora/core/form/empty-row';
import { pickedValue, type PickerOption } from '@velmora/core/form/picker-option';
import type { ComponentProps } from 'react';
import { ComboboxSelect } from '../combobox/combobox-select';
import type { SelectGroupProps } from './select-group';

/** The select for many options. It has a search, and renders only the rows in view. */
export function LongSelect({
  value,
  options,
  onChange,
  clearable,
  ...rest
}: Omit<SelectGroupProps, 'note'> & { options: readonly PickerOption[] }) {
  return (
    <ComboboxSelect
      // Both controls have the same attributes, such as `id` and `aria-label`, on different elements.
      {...(rest as ComponentProps<'input'>)}
      value={rowValueOf(value, options)}
      options={options.map((option) => ({
        ...option,
        value: toRowValue(option.value),
        // Each row has one line and there are no section titles, so these texts become the hint.
        hint: option.hint ?? option.description ?? option.group,
      }))}
      clearable={clearable && pickedValue(value) !== null}
      onChange={(picked) =>
        onChange?.(picked === null ? clearedValue(options) : picked === EMPTY_ROW ? '' : picked)
      }
    />
  );
}
