/*
 * Puts a date input and a time input side by side, or just one of them. It only lays them out and
 * passes values and callbacks through, so checks and limits are up to the caller. The callbacks
 * are optional, because a caller that hides an input has nothing to handle for it.
 */
import type { CalendarDate } from '@internationalized/date';
import { cn } from '@velmora/core/look/cn';
import type { PickedTime } from '@velmora/core/datetime/datetime-field';
import { PICKER_MIDNIGHT } from '@velmora/core/datetime/datetime-picker-draft';
import { DateSegmentField } from './date-segment-field';
import { TimeSegmentField } from './time-segment-field';

export interface DatetimeFieldsProps {
  date: CalendarDate | null;
  time: PickedTime | null;
  placeholderDate: CalendarDate;
  showDate?: boolean;
  showTime?: boolean;
  onDateChange?: (date: CalendarDate | null) => void;
  onTimeChange?: (time: PickedTime | null) => void;
  onClearDate?: () => void;
  onClearTime?: () => void;
  className?: string;
}

/** The inputs for a date and its time, such as the end of a range. Several below each other have aligned columns. */
export function DatetimeFields({
  date,
  time,
  placeholderDate,
  showDate = true,
  showTime = true,
  onDateChange,
  onTimeChange,
  onClearDate,
  onClearTime,
  className,
}: DatetimeFieldsProps) {
  // Each row is a grid of its own, and the fixed ratio of 3 to 2 is what lines up the columns of
  // several rows. If one input is hidden, className has to place the other, as with a lone end
  // time that is put into the second column.
  return (
    <div className={cn('grid min-w-0 grow grid-cols-[3fr_2fr] gap-2', className)}>
      {showDate && (
        <DateSegmentField
          value={date}
          placeholder={placeholderDate}
          onChange={onDateChange}
          onClear={onClearDate}
        />
      )}
      {showTime && (
        <TimeSegmentField
          value={time}
          placeholder={PICKER_MIDNIGHT}
          onChange={onTimeChange}
          onClear={onClearTime}
        />
      )}
    </div>
  );
}
