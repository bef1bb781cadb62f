/*
 * Lets a person pick one value by search, with the label of the picked option shown in the text
 * input itself. The value belongs to the caller, while a hook keeps the text and the open state.
 * Whether the icon and the coloured pill are drawn over the input is worked out in each render by
 * comparing that text with the picked label.
 */
import { cn } from '@velmora/core/cn';
import { BOX_PADDING_CLASS } from '@velmora/core/form/box-look';
import { NO_MATCHING_OPTION } from '@velmora/core/form/option-search';
import {
  isPickerOff,
  NOTHING_PICKED,
  pickedOption,
  pickedValue,
  showsClear,
  type MaybePicked,
  type PickerOption,
  type PickerValue,
} from '@velmora/core/form/picker-option';
import { PILL_CLASS } from '@velmora/core/form/popup-look';
import { Popover } from 'radix-ui';
import { useState, type ComponentProps } from 'react';
import { Icon } from '../button/icon';
import { ComboboxChevron } from './combobox-chevron';
import { ComboboxListBox } from './combobox-list-box';
import {
  ANCHOR_CLASS,
  ANCHOR_IN_GROUP_CLASS,
  ICON_BUTTON_CLASS,
  INPUT_CLASS,
  OFF_CLASS,
} from './combobox-look';
import { useInInputGroup } from './input-group';
import { OptionIcon } from './option-parts';
import { useComboboxField } from './use-combobox-field';

/**
 * `className` and `style` go to the outer element, and the remaining input props to the text
 * input, where the hook's own props win over a prop of the same name.
 */
export interface ComboboxSelectProps extends Omit<
  ComponentProps<'input'>,
  'value' | 'defaultValue' | 'onChange'
> {
  value: MaybePicked;
  options: readonly PickerOption[];
  /** Told of every pick, also of the value that is picked already. */
  onChange?: (value: PickerValue | null) => void;
  clearable?: boolean;
  /** Finds people by the email in their hint, too. */
  searchHints?: boolean;
  /** The caller brings the options while the person types, so a list without any leaves the field on. */
  fetchesOptions?: boolean;
  onSearch?: (text: string) => void;
  emptyText?: string;
}

/** The select with a search: typed words only narrow the list, and never become the value. */
export function ComboboxSelect({
  value,
  options,
  onChange,
  placeholder = NOTHING_PICKED,
  disabled = false,
  clearable = false,
  searchHints = false,
  fetchesOptions = false,
  onSearch,
  emptyText = NO_MATCHING_OPTION,
  className,
  style,
  ref,
  ...rest
}: ComboboxSelectProps) {
  // The element is null in the first render. Storing it as state renders again, so that the hook
  // below and the list get the mounted element.
  const [element, setElement] = useState<HTMLElement | null>(null);
  const isCell = useInInputGroup(element);
  const picked = pickedValue(value);
  const option = pickedOption(options, picked);
  // Empty both when nothing is picked and when the picked value has no option in the list.
  const pickedLabel = option?.label ?? '';
  const isOff = isPickerOff(disabled, options, fetchesOptions);
  const isPicked = (one: PickerOption) => one.value === picked;

  // This uses `field`, which is only assigned below. That works because a pick comes from a later
  // event; a call while the hook itself runs would throw.
  const pick = (one: PickerOption) => {
    onChange?.(one.value);
    field.box.close();
  };
  const field = useComboboxField({
    options,
    pickedLabel,
    isPicked,
    isOff,
    searchHints,
    onSearch,
    onPick: pick,
    inputRef: ref,
  });
  const { box } = field;

  // True only while the input holds exactly the picked label. With "Anna" picked, deleting down to
  // "Ann" hides the icon at once, so it never stands beside words that are being searched. The
  // first test is needed because an empty input without a pick would otherwise count as a match.
  const showsPicked = pickedLabel !== '' && box.text === pickedLabel;
  const icon = showsPicked && option?.iconHtml;
  // The pill repeats the label on top of the input, so the input's own text is transparent while
  // it is drawn. On focus the styles swap the two: the pill hides and the text with its caret can
  // be edited. While the list is open, the pill is not rendered at all.
  const pillClass = showsPicked && !box.isOpen && option?.pillClass;

  return (
    <div ref={setElement} className={cn(isCell && 'min-w-0 grow basis-1/2', className)} style={style}>
      <Popover.Root open={box.isOpen} onOpenChange={(isOpen) => !isOpen && box.close()}>
        <Popover.Anchor
          data-test="combobox-anchor"
          className={cn(isCell ? ANCHOR_IN_GROUP_CLASS : ANCHOR_CLASS, isOff && OFF_CLASS)}
        >
          <div className="relative flex min-w-0 grow">
            <input
              {...rest}
              {...field.inputProps}
              placeholder={placeholder}
              className={cn(
                INPUT_CLASS,
                BOX_PADDING_CLASS,
                'peer w-full pr-0',
                icon && 'pl-8',
                pillClass && 'not-focus:text-transparent',
              )}
            />
            {icon && (
              <OptionIcon
                html={icon}
                aria-hidden
                className="pointer-events-none absolute inset-y-0 left-2.5 items-center"
              />
            )}
            {pillClass && (
              <span
                aria-hidden
                className={cn(
                  'pointer-events-none absolute inset-y-0 right-0 flex items-center peer-focus:hidden',
                  icon ? 'left-8' : 'left-2.5',
                )}
              >
                <span className={cn(PILL_CLASS, pillClass)}>{pickedLabel}</span>
              </span>
            )}
          </div>
          {showsClear(clearable, picked, isOff) ? (
            <button
              type="button"
              aria-label="清除"
              className={ICON_BUTTON_CLASS}
              onClick={() => {
                // Null tells the caller that nothing is picked. The box is told separately,
                // because its text is its own state, and the focus then returns from this button
                // to the input.
                onChange?.(null);
                box.onCleared();
                field.focus();
              }}
            >
              <Icon name="x" />
            </button>
          ) : (
            <ComboboxChevron field={field} disabled={isOff} />
          )}
        </Popover.Anchor>
        <ComboboxListBox
          id={field.id}
          shown={field.shown}
          selected={isPicked}
          emptyText={emptyText}
          list={field.list}
          box={box}
          field={element}
          onPick={pick}
        />
      </Popover.Root>
    </div>
  );
}
