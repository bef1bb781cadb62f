import { Icon } from '../button/icon';
import { FieldClear } from '../form/select/field-clear';
import { FIELD_TRIGGER_CLASS } from '../form/select/field-trigger-look';

/** Closed, a date picker looks and clears like a select. */
export const DATETIME_TRIGGER_CLASS = FIELD_TRIGGER_CLASS;
export const DatetimeFieldClear = FieldClear;

export interface DatetimeTriggerTextProps {
  startText: string;
  endText: string;
  placeholder: string;
  /** Both ends of a range stand on one line. */
  wide: boolean;
}

/** The words of a closed date picker. */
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

/** The calendar at the end of the field, or the room that it leaves to the × over it. */
export function DatetimeTriggerIcon({ covered }: { covered: boolean }) {
  return covered ? (
    <span className="ml-auto size-4 shrink-0" />
  ) : (
    <Icon name="calendar" className="ml-auto shrink-0 text-muted" />
  );
}
