/*
 * Lets a person pick several values by search and shows each one as a chip in front of the text
 * input. The picked values belong to the caller: picks and removals only send a new array to
 * `onChange`, and the chips follow when `value` changes. The state of the input and the list comes
 * from one hook, whose result is handed to the input, the chevron and the list.
 */
import { cn } from '@velmora/core/cn';
import { removeChipLabel } from '@velmora/core/form/chip-words';
import { NO_MATCHING_OPTION } from '@velmora/core/form/option-search';
import {
  isPickerOff,
  NOTHING_PICKED,
  togglePicked,
  type PickerOption,
  type PickerValue,
} from '@velmora/core/form/picker-option';
import { Popover } from 'radix-ui';
import { useMemo, useState, type ComponentProps } from 'react';
import { Icon } from '../button/icon';
import { CHIP_CLASS, CHIP_REMOVE_CLASS } from './chip-look';
import { ComboboxChevron } from './combobox-chevron';
import { ComboboxListBox } from './combobox-list-box';
import { ANCHOR_CLASS, INPUT_CLASS, OFF_CLASS } from './combobox-look';
import { OptionIcon } from './option-parts';
import { useComboboxField } from './use-combobox-field';

/**
 * `className` and `style` go to the outer element, and the remaining input props to the text
 * input. There the hook's own props are spread later, so they win over a prop of the same name.
 */
export interface ComboboxMultiSelectProps extends Omit<
  ComponentProps<'input'>,
  'value' | 'defaultValue' | 'onChange'
> {
  /** In the order in which they were picked. */
  value: readonly PickerValue[];
  options: readonly PickerOption[];
  onChange?: (values: PickerValue[]) => void;
  /** The caller brings what matches the typed words, and the options of the picked values with it. */
  fetchesOptions?: boolean;
  onSearch?: (text: string) => void;
  emptyText?: string;
}

/** The searching select for many values. Its list stays open from pick to pick, and keeps the typed words. */
export function ComboboxMultiSelect({
  value,
  options,
  onChange,
  placeholder = NOTHING_PICKED,
  disabled = false,
  fetchesOptions = false,
  onSearch,
  emptyText = NO_MATCHING_OPTION,
  className,
  style,
  ref,
  ...rest
}: ComboboxMultiSelectProps) {
  // Kept as state and not as a ref, so that the list is rendered again with the element once it is
  // mounted.
  const [element, setElement] = useState<HTMLElement | null>(null);
  const isOff = isPickerOff(disabled, options, fetchesOptions);
  // The type counts: the number 1 and the text "1" are different values here, which is why a
  // chip's key has the type in it, too.
  const isPicked = (option: PickerOption) => value.includes(option.value);
  // Both the hook and the list pick through this. It leaves the list open, unlike the pick of a
  // select for one value.
  const toggle = (option: PickerOption) => onChange?.(togglePicked(value, option.value));
  // Finds a chip's label and icon without a scan of all options. A picked value without an option
  // still gets a chip: 7 is then shown as "7", without an icon.
  const optionOf = useMemo(() => new Map(options.map((option) => [option.value, option])), [options]);

  // The picked label stays empty because the chips show the picks, which leaves the input to the
  // typed words.
  const field = useComboboxField({
    options,
    pickedLabel: '',
    isPicked,
    isOff,
    isSearchedOutside: fetchesOptions,
    onSearch,
    onPick: toggle,
    inputRef: ref,
  });
  const { box } = field;

  return (
    <div ref={setElement} className={className} style={style}>
      <Popover.Root open={box.isOpen} onOpenChange={(isOpen) => !isOpen && box.close()}>
        <Popover.Anchor
          data-test="combobox-anchor"
          // The chips' words are no control of their own that could be disabled.
          {...(isOff && { role: 'group', 'aria-disabled': true })}
          className={cn(ANCHOR_CLASS, isOff && OFF_CLASS)}
        >
          <div className="flex min-w-0 grow flex-wrap gap-1 p-1">
            {value.map((one) => (
              <Chip
                key={`${typeof one} ${one}`}
                option={optionOf.get(one)}
                label={optionOf.get(one)?.label ?? String(one)}
                disabled={isOff}
                onRemove={() => {
                  // Drops each entry equal to this one and keeps the order of the others: 3, 5, 8
                  // without 5 becomes 3, 8. The focus then moves to the input, because the pressed
                  // button goes away together with its chip.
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
          <ComboboxChevron field={field} disabled={isOff} />
        </Popover.Anchor>
        <ComboboxListBox
          id={field.id}
          shown={field.shown}
          selected={isPicked}
          multiselectable
          emptyText={emptyText}
          emptyHook="combobox-empty"
          list={field.list}
          box={box}
          field={element}
          onPick={toggle}
        />
      </Popover.Root>
    </div>
  );
}

/**
 * `option` only brings the icon and may be undefined. The label is passed separately, since it
 * exists even then, and it also names the remove button for screen readers.
 */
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
      <span className="truncate">{label}</span>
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
