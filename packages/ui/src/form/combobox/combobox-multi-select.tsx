import { cn } from '@velmora/core/look/cn';
import { removeChipLabel } from '@velmora/core/form/chip-words';
import {
  NOTHING_PICKED,
  togglePicked,
  type PickerOption,
  type PickerValue,
} from '@velmora/core/form/picker-option';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { useMemo } from 'react';
import { Icon } from '../../button/icon';
import { CHIP_CLASS, CHIP_REMOVE_CLASS } from '../chips/chip-look';
import { ComboboxChevron } from './combobox-chevron';
import { ComboboxFrame } from './combobox-frame';
import { ANCHOR_CLASS, INPUT_CLASS } from './combobox-look';
import { OptionIcon } from '../select/option-parts';
import { useComboboxField, type ComboboxProps } from './use-combobox-field';

export interface ComboboxMultiSelectProps extends ComboboxProps {
  /** In the order in which they were picked. */
  value: readonly PickerValue[];
  onChange?: (values: PickerValue[]) => void;
  /** The labels of picked values that are not in `options`. */
  pickedOptions?: readonly PickerOption[];
}

const NONE: readonly PickerOption[] = [];

/**
 * The select with a search for several values. Its list stays open after a pick, and the typed text is kept. With
 * `fetchesOptions`, `options` contains the matches for the typed text, and the label of each picked value must be in
 * there or in `pickedOptions`.
 */
export function ComboboxMultiSelect({
  value,
  options,
  pickedOptions = NONE,
  onChange,
  placeholder = NOTHING_PICKED,
  disabled,
  fetchesOptions,
  onSearch,
  emptyText,
  className,
  style,
  ref,
  ...rest
}: ComboboxMultiSelectProps) {
  const optionOf = useMemo(
    () => new Map([...pickedOptions, ...options].map((option) => [option.value, option])),
    [pickedOptions, options],
  );
  const field = useComboboxField({
    options,
    disabled,
    fetchesOptions,
    pickedLabel: '',
    isPicked: (option) => value.includes(option.value),
    isSearchedOutside: fetchesOptions,
    onSearch,
    onPick: (option) => onChange?.(togglePicked(value, option.value)),
    inputRef: ref,
  });

  return (
    <ComboboxFrame
      field={field}
      boxClassName={ANCHOR_CLASS}
      multiselectable
      emptyText={emptyText}
      emptyTestId="combobox-empty"
      className={className}
      style={style}
    >
      <div
        className="flex min-w-0 grow flex-wrap gap-1 p-1"
        // The chips are no controls that could be disabled, so the group around them has `aria-disabled`.
        {...(field.isOff && { role: 'group', 'aria-disabled': true })}
      >
        {value.map((one) => (
          <Chip
            key={`${typeof one} ${one}`}
            option={optionOf.get(one)}
            label={optionOf.get(one)?.label ?? String(one)}
            disabled={field.isOff}
            onRemove={() => {
              onChange?.(value.filter((other) => other !== one));
              field.focus();
            }}
          />
        ))}
        <input
          {...rest}
          {...field.inputProps}
          placeholder={value.length === 0 ? placeholder : undefined}
          className={cn(INPUT_CLASS, 'h-6 min-w-16 flex-1 px-1.5')}
        />
      </div>
      <ComboboxChevron field={field} />
    </ComboboxFrame>
  );
}

function Chip({
  option,
  label,
  disabled,
  onRemove,
}: {
  option: PickerOption | undefined;
  label: string;
  disabled: boolean;
  onRemove: () => void;
}) {
  return (
    <span data-test="combobox-chip" className={CHIP_CLASS}>
      <OptionIcon html={option?.iconHtml} />
      <span className="truncate">{toVisibleText(label)}</span>
      <button
        type="button"
        data-test="combobox-chip-remove"
        aria-label={removeChipLabel(label)}
        disabled={disabled}
        onClick={onRemove}
        className={CHIP_REMOVE_CLASS}
      >
        <Icon name="x" />
      </button>
    </span>
  );
}
