import { Icon } from '../button/icon';
import { FieldClear } from '../form/select/field-clear';
import { FIELD_TRIGGER_CLASS } from '../form/select/field-trigger-look';

/** A closed date picker looks like a select, and is cleared in the same way. */
export const DATETIME_TRIGGER_CLASS = FIELD_TRIGGER_CLASS;
export const DatetimeFieldClear = FieldClear;

export interface DatetimeTriggerTextProps {
  startText: string;
  endText: string;
  placeholder: string;
  /** Shows both ends of a range on one line. */
  wide: boolean;
}

/** The text of a closed date picker. */
export function DatetimeTriggerText({ startText, endText, placeholder, wide }: DatetimeTriggerTextProps) {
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

/** The calendar icon at the end of the field, or an empty space if the × button is shown there. */
export function DatetimeTriggerIcon({ covered }: { covered: boolean }) {
  return covered ? (
    <span className="ml-auto size-4 shrink-0" />
  ) : (
    <Icon name="calendar" className="ml-auto shrink-0 text-muted" />
  );
}
