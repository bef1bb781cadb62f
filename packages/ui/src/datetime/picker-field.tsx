import { cn } from '@velmora/core/look/cn';
import { DATETIME_PICKER_WORDS } from '@velmora/core/datetime/datetime-picker-draft';
import { POPUP_MOTION_CLASS } from '@velmora/core/form/popup-look';
import { useUnsavedWork } from '@velmora/hooks/shared/use-unsaved-work';
import { Popover } from 'radix-ui';
import { useCallback, useId, useState, type ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { Button } from '../button/button';
import { windowPadding } from '../window-padding';
import {
  DATETIME_TRIGGER_CLASS,
  DatetimeFieldClear,
  DatetimeTriggerIcon,
  DatetimeTriggerText,
  type DatetimeTriggerTextProps,
} from './datetime-trigger';

/** This is above dialogs and menus (50), and below the lists of selects (70). */
const PANEL_CLASS = cn(
  'z-60 flex max-h-(--radix-popover-content-available-height) w-80 max-w-[calc(100vw-2rem)] flex-col rounded-lg border border-line bg-surface-2 text-sm shadow-lg outline-none',
  POPUP_MOTION_CLASS,
);

export interface PickerFieldProps extends DatetimeTriggerTextProps {
  /** The id of the closed field, for its label. */
  id?: string;
  label?: string;
  disabled: boolean;
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Called when the × button of the closed field is pressed. */
  onClearField: () => void;
  /** Called when the button in the open picker is pressed that clears the value and closes the picker. */
  onClearDraft: () => void;
  children: ReactNode;
}

/** The closed field of all date pickers, and the panel below it. */
export function PickerField({
  id,
  label,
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
          className={DATETIME_TRIGGER_CLASS}
        >
          {label !== undefined && <span className="sr-only">{label}</span>}
          <DatetimeTriggerText {...texts} />
          <DatetimeTriggerIcon covered={hasClear} />
        </Popover.Trigger>
        {hasClear && <DatetimeFieldClear onClear={onClearField} />}
      </div>
      {open && (
        <Panel triggerId={triggerId} onClose={() => onOpenChange(false)} onClearDraft={onClearDraft}>
          {children}
        </Panel>
      )}
    </Popover.Root>
  );
}

interface PanelProps extends Pick<PickerFieldProps, 'onClearDraft' | 'children'> {
  triggerId: string;
  onClose: () => void;
}

function Panel({ triggerId, onClose, onClearDraft, children }: PanelProps) {
  // What was picked is only reported when the panel closes. The person can leave without closing it, such as with a key
  // for Back or a system notification.
  useUnsavedWork({
    questionBefore: () => null,
    store(leave) {
      if (typeof leave === 'string' || !leave.byScreen) flushSync(onClose);
    },
  });
  // If there is no room above or below the field, the panel covers it, so that all weeks are visible.
  const [isCramped, setIsCramped] = useState(false);
  const watchRoom = useCallback((body: HTMLElement | null) => {
    if (!body) return;
    const observer = new ResizeObserver(() => {
      if (body.scrollHeight > body.clientHeight) setIsCramped(true);
    });
    observer.observe(body);
    return () => observer.disconnect();
  }, []);

  return (
    <Popover.Portal>
      <Popover.Content
        aria-labelledby={triggerId}
        align="start"
        sideOffset={6}
        collisionPadding={windowPadding()}
        collisionStrategy={isCramped ? 'shift' : 'flip'}
        className={PANEL_CLASS}
      >
        <div ref={watchRoom} className="flex min-h-0 flex-col gap-3 overflow-y-auto p-3">
          {children}
        </div>
        <div className="flex shrink-0 justify-end gap-2 border-t border-line px-3 py-2">
          <Button variant="quiet" onClick={onClearDraft}>
            {DATETIME_PICKER_WORDS.clear}
          </Button>
          <Popover.Close asChild>
            <Button>{DATETIME_PICKER_WORDS.done}</Button>
          </Popover.Close>
        </div>
        {!isCramped && (
          <Popover.Arrow asChild width={14} height={7}>
            <svg viewBox="0 0 14 7">
              <path d="M0 0 7 6.5 14 0" className="fill-surface-2 stroke-line" />
            </svg>
          </Popover.Arrow>
        )}
      </Popover.Content>
    </Popover.Portal>
  );
}
