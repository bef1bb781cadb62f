/*
 * Shows one picked value as the text of an input, and swaps that text for a search while the
 * person types. The label is looked up in `options` and handed to the shared field hook, which
 * owns the text, the list and the keys. A pick goes out through `onChange`, and the new label
 * comes back with the next `value`. The icon and the pill are laid over the input, because an
 * input can hold only plain text.
 */
import { cn } from '@velmora/core/look/cn';
import { BOX_PADDING_CLASS } from '@velmora/core/form/box-look';
import {
  NOTHING_PICKED,
  pickedOption,
  pickedValue,
  showsClear,
  type MaybePicked,
  type PickerValue,
} from '@velmora/core/form/picker-option';
import { PILL_CLASS } from '@velmora/core/form/popup-look';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { Icon } from '../../button/icon';
import { ComboboxChevron } from './combobox-chevron';
import { ComboboxFrame } from './combobox-frame';
import { ANCHOR_CLASS, ANCHOR_IN_GROUP_CLASS, ICON_BUTTON_CLASS, INPUT_CLASS } from './combobox-look';
import { useInInputGroup } from '../input-group';
import { OptionIcon } from '../select/option-parts';
import { useComboboxField, type ComboboxProps } from './use-combobox-field';

export interface ComboboxSelectProps extends ComboboxProps {
  value: MaybePicked;
  /** Called for every pick, even of the current value. */
  onChange?: (value: PickerValue | null) => void;
  /**
   * Allows the × button, which takes the place of the chevron when it is shown.
   */
  clearable?: boolean;
  /** Also searches the hints of the options, for example the email addresses of people. */
  searchHints?: boolean;
}

/** The select with a search. Typed text only filters the list, and never becomes the value. */
export function ComboboxSelect({
  value,
  options,
  onChange,
  placeholder = NOTHING_PICKED,
  disabled,
  clearable,
  searchHints,
  fetchesOptions,
  onSearch,
  emptyText,
  className,
  style,
  ref,
  ...rest
}: ComboboxSelectProps) {
  const picked = pickedValue(value);
  const option = pickedOption(options, picked);
  // Empty as long as the option of the value is not loaded. The label appears once `options`
  // contains it.
  const pickedLabel = option?.label ?? '';
  const field = useComboboxField({
    options,
    disabled,
    fetchesOptions,
    pickedLabel,
    isPicked: (one) => one.value === picked,
    searchHints,
    onSearch,
    // The hook does not close the list after a pick, because the select for several values keeps
    // it open.
    onPick: (one) => {
      onChange?.(one.value);
      field.box.close();
    },
    inputRef: ref,
  });
  const { box } = field;
  const isCell = useInInputGroup(field.element);

  // The decoration belongs to the label only. Once 王 is typed over 陳林, the texts differ, and the
  // icon goes together with its extra padding.
  const showsPicked = pickedLabel !== '' && box.text === pickedLabel;
  const icon = showsPicked && option?.iconHtml;
  // The pill covers the input, whose own text is transparent until it has the focus. With the
  // focus or an open list, the plain text shows, so that it can be selected and replaced.
  const pillClass = showsPicked && !box.isOpen && option?.pillClass;

  return (
    <ComboboxFrame
      field={field}
      boxClassName={isCell ? ANCHOR_IN_GROUP_CLASS : ANCHOR_CLASS}
      emptyText={emptyText}
      className={cn(isCell && 'min-w-0 grow basis-1/2', className)}
      style={style}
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
            <span className={cn(PILL_CLASS, pillClass)}>{toVisibleText(pickedLabel)}</span>
          </span>
        )}
      </div>
      {showsClear(clearable, picked, field.isOff) ? (
        <button
          type="button"
          aria-label="清除"
          className={ICON_BUTTON_CLASS}
          onClick={() => {
            // The text is reset here, and the list is left as it was. The focus goes back to the
            // input, because the press was on this button, which can give way to the chevron once
            // the value is null.
            onChange?.(null);
            box.onCleared();
            field.focus();
          }}
        >
          <Icon name="x" />
        </button>
      ) : (
        <ComboboxChevron field={field} />
      )}
    </ComboboxFrame>
  );
}
