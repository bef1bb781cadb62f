import { cn } from '@velmora/core/look/cn';
import { clearedValue, rowValueOf, shownOption, toRowValue } from '@velmora/core/form/empty-row';
import { sectionsOf, type OptionSection } from '@velmora/core/form/option-sections';
import {
  isPickerOff,
  NOTHING_PICKED,
  pickedValue,
  showsClear,
  type MaybePicked,
  type PickerOption,
  type PickerValue,
} from '@velmora/core/form/picker-option';
import { OPTION_HINT_CLASS, PILL_CLASS, POPUP_CLASS, POPUP_ROW_CLASS } from '@velmora/core/form/popup-look';
import { rowKeys } from '@velmora/core/form/row-keys';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { rowsOf, unreadWords, type Read } from '@velmora/core/async/read';
import { useEscapeCapture } from '@velmora/hooks/shared/use-escape-capture';
import { registerMenu } from '@velmora/core/web/keyboard/page-keys';
import { Select } from 'radix-ui';
import { useId, useRef, useState, type ComponentProps, type SyntheticEvent } from 'react';
import { Icon } from '../../button/icon';
import { windowPadding } from '../../window-padding';
import { ReadFailed } from '../../status/read-failed';
import { FieldClear } from './field-clear';
import { FIELD_TRIGGER_CLASS, FIELD_TRIGGER_IN_GROUP_CLASS } from './field-trigger-look';
import { useInInputGroup } from '../input-group';
import { LongSelect } from './long-select';
import { OptionIcon, OptionTags, pickedDotClass } from './option-parts';

const CONTENT_CLASS = cn(
  POPUP_CLASS,
  'max-h-[min(16rem,var(--radix-select-content-available-height))] max-w-[min(28rem,var(--radix-select-content-available-width))] min-w-(--radix-select-trigger-width)',
);

const SCROLL_BUTTON_CLASS = 'flex cursor-default items-center justify-center py-1 text-xs text-muted';

const NOTE_CLASS = 'shrink-0 border-t border-line px-2.5 py-2 text-xs text-muted select-none';

export interface SelectGroupProps extends Omit<
  ComponentProps<'button'>,
  'value' | 'defaultValue' | 'onChange' | 'children'
> {
  value: MaybePicked;
  /** A list that has to be read is given with its state. Until it is read, the field is disabled and says why. */
  options: readonly PickerOption[] | Read<readonly PickerOption[]> | undefined;
  /** Called for every pick, even of the current row. */
  onChange?: (value: PickerValue | null) => void;
  placeholder?: string;
  clearable?: boolean;
  /** A text that is always visible below the rows. A list that has a search does not show it. */
  note?: string;
}

/** With more options, Radix would need seconds to open the list, because it renders every row. */
const MOST_ROWS = 200;

/**
 * A select for a few options. For a list that needs a search, use `ComboboxSelect`. If the site sends very many
 * options, this shows a select with a search too.
 */
export function SelectGroup({ options = [], note, ...field }: SelectGroupProps) {
  if (!('state' in options)) {
    return options.length > MOST_ROWS ? (
      <LongSelect {...field} options={options} />
    ) : (
      <OptionSelect {...field} options={options} note={note} />
    );
  }
  if (options.state === 'failed') return <ReadFailed read={options} size="xs" />;
  const unread = unreadWords(options);
  return (
    <SelectGroup
      {...field}
      note={note}
      options={rowsOf(options)}
      value={unread ? null : field.value}
      placeholder={unread ?? field.placeholder}
      disabled={field.disabled || unread !== undefined}
    />
  );
}

interface OptionSelectProps extends Omit<SelectGroupProps, 'options'> {
  options: readonly PickerOption[];
}

function OptionSelect({
  value,
  options,
  onChange,
  placeholder = NOTHING_PICKED,
  disabled = false,
  clearable = false,
  note,
  className,
  onFocus,
  onBlur,
  ...rest
}: OptionSelectProps) {
  const [isOpen, setIsOpen] = useState(false);
  const [hasFocus, setHasFocus] = useState(false);
  const [element, setElement] = useState<HTMLElement | null>(null);
  const isCell = useInInputGroup(element);
  const isClosing = useRef(false);
  const id = useId();
  // Radix manages selects, popovers and dialogs separately. Without this, the Escape that closes the list would also
  // close the surrounding dialog.
  useEscapeCapture(
    () => element,
    (event) => {
      event.stopImmediatePropagation();
      setIsOpen(false);
    },
    () => isOpen,
  );

  const heldValue = rowValueOf(value, options);
  const held = heldValue === null ? '' : selectTextOf(heldValue);
  const shown = shownOption(value, options);
  const isOff = isPickerOff(disabled, options);
  const hasClear = showsClear(clearable, pickedValue(value), isOff);

  const pick = (text: string) => {
    const option = options.find((one) => selectTextOf(one.value) === text);
    if (option) onChange?.(option.value);
  };

  // If the current row is picked again, Radix only reports that the list closes.
  const pickAgain = ({ target }: SyntheticEvent) => {
    if (!isClosing.current) return;
    isClosing.current = false;
    if ((target as Element).closest('[role=option][data-state=checked]')) pick(held);
  };

  return (
    <Select.Root
      value={held}
      onValueChange={pick}
      open={isOpen}
      onOpenChange={(next) => {
        isClosing.current = !next;
        setIsOpen(next);
      }}
      disabled={isOff}
    >
      <div ref={setElement} className="flex min-w-0 items-center">
        <Select.Trigger
          {...rest}
          onFocus={(event) => {
            onFocus?.(event);
            setHasFocus(true);
          }}
          onBlur={(event) => {
            onBlur?.(event);
            setHasFocus(false);
          }}
          className={cn(isCell ? FIELD_TRIGGER_IN_GROUP_CLASS : FIELD_TRIGGER_CLASS, className)}
        >
          <OptionIcon html={shown?.iconHtml} />
          <span
            className={cn(
              'min-w-0 truncate',
              heldValue === null && 'text-muted',
              shown?.pillClass && [PILL_CLASS, shown.pillClass],
            )}
          >
            {shown ? toVisibleText(shown.label) : placeholder}
          </span>
          {hasClear ? (
            <span className="ml-auto size-4 shrink-0" />
          ) : (
            <Icon name="chevronDown" className="ml-auto shrink-0 text-muted" />
          )}
        </Select.Trigger>
        {hasClear && <FieldClear onClear={() => onChange?.(clearedValue(options))} />}
      </div>
      {/* The list is rendered only for the field in use, because a screen may have hundreds. It is needed as soon
          as the field has the focus, because Radix also searches the closed list for typed letters. */}
      {(isOpen || hasFocus) && (
        <Select.Portal>
          <Select.Content
            ref={registerMenu}
            position="popper"
            sideOffset={4}
            collisionPadding={windowPadding()}
            className={CONTENT_CLASS}
          >
            <Select.ScrollUpButton className={SCROLL_BUTTON_CLASS}>
              <Icon name="chevronDown" className="rotate-180" />
            </Select.ScrollUpButton>
            <Select.Viewport
              className="py-1"
              onPointerUp={pickAgain}
              onClick={pickAgain}
              onKeyDown={pickAgain}
            >
              {sectionsOf(options).map((section, at) => (
                <Section key={at} section={section} id={`${id}-${at}`} isFirst={at === 0} />
              ))}
            </Select.Viewport>
            <Select.ScrollDownButton className={SCROLL_BUTTON_CLASS}>
              <Icon name="chevronDown" />
            </Select.ScrollDownButton>
            {note && (
              <p data-select-note className={NOTE_CLASS}>
                {note}
              </p>
            )}
          </Select.Content>
        </Select.Portal>
      )}
    </Select.Root>
  );
}

/** Returns the value as text for Radix, where an empty text means that nothing is picked. */
function selectTextOf(value: PickerValue): string {
  return String(toRowValue(value));
}

function Section({ section, id, isFirst }: { section: OptionSection; id: string; isFirst: boolean }) {
  const keys = rowKeys(section.options.map(({ value }) => selectTextOf(value)));
  const rows = section.options.map((option, at) => (
    <Row key={keys[at]} option={option} descriptionId={`${id}-${at}`} />
  ));
  const className = isFirst ? undefined : 'mt-1 border-t border-line pt-1';
  // A group without a name would be useless for screen readers.
  if (section.group === null) return <div className={className}>{rows}</div>;
  return (
    <Select.Group className={className}>
      <Select.Label
        data-select-group-label
        className="px-2.5 pt-1.5 pb-1 text-xs font-medium text-muted select-none"
      >
        {section.group}
      </Select.Label>
      {rows}
    </Select.Group>
  );
}

function Row({ option, descriptionId }: { option: PickerOption; descriptionId: string }) {
  return (
    <Select.Item
      value={selectTextOf(option.value)}
      disabled={option.disabled}
      aria-describedby={option.description ? descriptionId : undefined}
      className={POPUP_ROW_CLASS}
    >
      <OptionIcon html={option.iconHtml} />
      <span className="flex min-w-0 flex-col items-start">
        <span className={cn(option.pillClass && [PILL_CLASS, option.pillClass])}>
          <Select.ItemText>{toVisibleText(option.label)}</Select.ItemText>
        </span>
        {option.description && (
          <span id={descriptionId} data-select-description className="text-xs font-normal text-muted">
            {toVisibleText(option.description)}
          </span>
        )}
      </span>
      <OptionTags tags={option.tags} />
      {option.hint && (
        <span data-select-hint className={OPTION_HINT_CLASS}>
          {toVisibleText(option.hint)}
        </span>
      )}
      <Select.ItemIndicator className={pickedDotClass(option)} />
    </Select.Item>
  );
}
