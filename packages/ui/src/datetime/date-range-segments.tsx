/*
 * Lays out two date inputs under the words for start and end. One local helper builds both, so
 * they differ in value and callback alone. The two days are not compared here: a start after the
 * end is reported as it was typed.
 */
import type { CalendarDate } from '@internationalized/date';
import { DATETIME_PICKER_WORDS } from '@velmora/core/datetime/datetime-picker-draft';
import { DateSegmentField } from './date-segment-field';
import { LabelledRow } from './labelled-row';

export interface DateRangeSegmentsProps {
  start: CalendarDate | null;
  end: CalendarDate | null;
  placeholder: CalendarDate;
  onStartChange?: (date: CalendarDate | null) => void;
  onEndChange?: (date: CalendarDate | null) => void;
}

/** The inputs for both days of a range, one below the other. */
export function DateRangeSegments({
  start,
  end,
  placeholder,
  onStartChange,
  onEndChange,
}: DateRangeSegmentsProps) {
  // Clearing goes through the same callback as a change, with null as the date. If no callback was
  // given, it has no effect.
  const field = (value: CalendarDate | null, change?: (date: CalendarDate | null) => void) => (
    <DateSegmentField
      value={value}
      placeholder={placeholder}
      onChange={change}
      onClear={() => change?.(null)}
    />
  );
  return (
    <div className="flex flex-col gap-2">
      <LabelledRow label={DATETIME_PICKER_WORDS.start}>{field(start, onStartChange)}</LabelledRow>
      <LabelledRow label={DATETIME_PICKER_WORDS.end}>{field(end, onEndChange)}</LabelledRow>
    </div>
  );
}
