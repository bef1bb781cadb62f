import { cn } from '@velmora/core/cn';
import { DATETIME_PICKER_WORDS } from '@velmora/core/datetime/datetime-picker-draft';
import { POPUP_MOTION_CLASS } from '@velmora/core/form/popup-look';
import { isImeKey } from '@velmora/core/web/ime-key';
import { Popover } from 'radix-ui';
import { useId, type ReactNode } from 'react';
import { Button } from '../button/button';
import { Icon } from '../button/icon';
import { FieldClear } from '../form/field-clear';
import { FIELD_TRIGGER_CLASS } from '../form/field-trigger-look';

/** Over dialogs and menus (50), under the lists of selects (70). */
const PANEL_CLASS = cn(
  'z-60 flex max-h-(--radix-popover-content-available-height) w-80 max-w-[calc(100vw-2rem)] flex-col rounded-lg border border-line bg-surface-2 text-sm shadow-lg outline-none',
  POPUP_MOTION_CLASS,
);

export interface PickerFieldProps {
  /** Of the closed field, for the label that points at it. */
  id?: string;
  startText: string;
  endText: string;
  placeholder: string;
  /** Both ends of a range stand on one line. */
  wide: boolean;
  disabled: boolean;
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** The × of the closed field. */
  onClearField: () => void;
  /** The button that empties the open picker, and shuts it. */
  onClearDraft: () => void;
  children: ReactNode;
}

/** The closed field that all date pickers show, and the panel under it. */
export function PickerField({
  id,
  disabled,
  open,
  onOpenChange,
  onClearField,
  onClearDraft,
  children,
  ...texts
}: PickerFieldProps) {
  const ownId = useId();
  const triggerId = id ?? ownId;
  const hasClear = texts.startText !== '' && !disabled;
  return (
    <Popover.Root open={open} onOpenChange={onOpenChange}>
      <div className="flex w-full min-w-0 items-center">
        <Popover.Trigger
          id={triggerId}
          data-test="datetime-picker"
          disabled={disabled}
          className={FIELD_TRIGGER_CLASS}
        >
          <DatetimeTriggerText {...texts} />
          {hasClear ? (
            <span className="ml-auto size-4 shrink-0" />
          ) : (
            <Icon name="calendar" className="ml-auto shrink-0 text-muted" />
          )}
        </Popover.Trigger>
        {hasClear && <FieldClear onClear={onClearField} />}
      </div>
      <Popover.Portal>
        <Popover.Content
          aria-labelledby={triggerId}
          align="start"
          sideOffset={6}
          collisionPadding={8}
          className={PANEL_CLASS}
          onEscapeKeyDown={(event) => {
            // This Escape drops half-typed words of an input method, not the picker.
            if (isImeKey(event)) event.preventDefault();
          }}
        >
          <div className="flex min-h-0 flex-col gap-3 overflow-y-auto p-3">{children}</div>
          <div className="flex shrink-0 justify-end gap-2 border-t border-line px-3 py-2">
            <Button variant="quiet" onClick={onClearDraft}>
              {DATETIME_PICKER_WORDS.clear}
            </Button>
            <Popover.Close asChild>
              <Button>{DATETIME_PICKER_WORDS.done}</Button>
            </Popover.Close>
          </div>
          <Popover.Arrow asChild width={14} height={7}>
            <svg viewBox="0 0 14 7">
              <path d="M0 0 7 6.5 14 0" className="fill-surface-2 stroke-line" />
            </svg>
          </Popover.Arrow>
        </Popover.Content>
      </Popover.Portal>
    </Popover.Root>
  );
}

function DatetimeTriggerText({
  startText,
  endText,
  placeholder,
  wide,
}: Pick<PickerFieldProps, 'startText' | 'endText' | 'placeholder' | 'wide'>) {
  if (!startText) return <span className="min-w-0 truncate text-muted">{placeholder}</span>;
  if (!endText || wide) {
    return <span className="min-w-0 truncate">{endText ? `${startText} ~ ${endText}` : startText}</span>;
  }
  return (
    <span className="flex min-w-0 flex-col">
      <span className="truncate">{startText}</span>
      <span className="truncate text-muted">{endText}</span>
    </span>
  );
}
