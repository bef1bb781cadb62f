/*
 * Joins a closed field, two typed date inputs and a range calendar around one draft. Typing and
 * picking both change just the draft; closing compares it with the stored value and reports a
 * difference. A value that changes outside while the field is mounted is taken over during
 * rendering.
 */
import type { DatetimeRange } from '@velmora/core/datetime/datetime-field';
import {
  atPickedDate,
  datetimeDraftOf,
  EMPTY_DRAFT,
  type PickerDraft,
} from '@velmora/core/datetime/datetime-picker-draft';
import {
  committedValue,
  dayOf,
  sameDateTime,
  segmentText,
} from '@velmora/core/datetime/datetime-picker-value';
import { useToday } from '@velmora/hooks/shared/use-today';
import { useState } from 'react';
import { DateRangeSegments } from './date-range-segments';
import { PickerField } from './picker-field';
import { RangeCalendar } from './range-calendar';

export interface DateRangePickerProps {
  id?: string;
  value: DatetimeRange | null;
  /** The separator between year, month and day in the closed field. */
  dateSeparator?: string;
  /** Shows both days on one line. */
  wide?: boolean;
  disabled?: boolean;
  onChange: (value: DatetimeRange | null) => void;
}

/** The field for a range of whole days. The days are saved exactly as they were picked, when the picker closes. */
export function DateRangePicker({
  id,
  value,
  dateSeparator,
  wide = false,
  disabled = false,
  onChange,
}: DateRangePickerProps) {
  const [draft, setDraft] = useState(() => datetimeDraftOf(value, true, false));
  // The value that the draft was last built from. It is compared by identity, so an equal range in
  // a new object counts as a change too.
  const [shownValue, setShownValue] = useState(value);
  const [isOpen, setIsOpen] = useState(false);
  const [start, end] = [dayOf(draft.start), dayOf(draft.end)];
  const today = useToday();
  const [month, setMonth] = useState(start ?? today);

  // Setting state while rendering makes React render again at once, before anything outdated is
  // painted. Without the update of shownValue, the condition would stay true.
  if (value !== shownValue) {
    setShownValue(value);
    const next = datetimeDraftOf(value, true, false);
    setDraft({
      ...next,
      start: sameDateTime(next.start, draft.start) ? draft.start : next.start,
      end: sameDateTime(next.end, draft.end) ? draft.end : next.end,
    });
  }

  // Takes the draft as an argument, because a state update made just before would not be visible
  // in this render's draft. Clearing passes the empty draft this way.
  const close = (last: PickerDraft) => {
    setIsOpen(false);
    setDraft(last);
    const stored = committedValue(last, value, true);
    // undefined means that there is nothing to report, whereas null is reported, as a cleared
    // range.
    if (stored !== undefined) onChange(stored);
  };

  return (
    <PickerField
      id={id}
      startText={segmentText(draft.start, null, false, dateSeparator)}
      endText={segmentText(draft.end, null, false, dateSeparator)}
      wide={wide}
      placeholder="選擇日期區間"
      disabled={disabled}
      open={isOpen}
      onOpenChange={(open) => {
        if (!open) return close(draft);
        // The month may have been turned during an earlier opening, so each opening starts again
        // at the picked start, or at today.
        setMonth(start ?? today);
        setIsOpen(true);
      }}
      onClearDraft={() => close(EMPTY_DRAFT)}
      onClearField={() => {
        // Unlike close, this reports null without comparing it with the stored value first.
        setIsOpen(false);
        setDraft(EMPTY_DRAFT);
        onChange(null);
      }}
    >
      <DateRangeSegments
        start={start}
        end={end}
        placeholder={start ?? today}
        onStartChange={(date) => setDraft({ ...draft, start: atPickedDate(date, null) })}
        onEndChange={(date) => setDraft({ ...draft, end: atPickedDate(date, null) })}
      />
      <RangeCalendar
        start={start}
        end={end}
        month={month}
        today={today}
        onChange={(range) =>
          setDraft({ ...draft, start: atPickedDate(range.start, null), end: atPickedDate(range.end, null) })
        }
        onMonthChange={setMonth}
      />
    </PickerField>
  );
}
