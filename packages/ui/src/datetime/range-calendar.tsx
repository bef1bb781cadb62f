import type { CalendarDate } from '@internationalized/date';
import { pickDay, type DayRange } from '@velmora/core/datetime/calendar-grid';
import { useState } from 'react';
import { CalendarFrame } from './calendar-frame';

export interface RangeCalendarProps extends DayRange {
  /** Any day of the visible month. */
  month: CalendarDate;
  today: CalendarDate;
  onChange: (range: DayRange) => void;
  onMonthChange: (month: CalendarDate) => void;
  /** Whether the twelve months are shown. If it is not given, the calendar manages this itself. */
  monthView?: boolean;
  onMonthViewChange?: (monthView: boolean) => void;
}

/** Picks a range of days. "今天" sets a new start and keeps the end. */
export function RangeCalendar({
  start,
  end,
  onChange,
  monthView,
  onMonthViewChange,
  ...frame
}: RangeCalendarProps) {
  const [ownMonthView, setOwnMonthView] = useState(false);
  const range = { start, end };
  return (
    <CalendarFrame
      {...frame}
      monthView={monthView ?? ownMonthView}
      onMonthViewChange={(next) => {
        setOwnMonthView(next);
        onMonthViewChange?.(next);
      }}
      picked={range}
      isRange
      onPick={(date) => onChange(pickDay(range, date))}
      onToday={() => onChange({ start: frame.today, end })}
    />
  );
}
