/*
 * Adapts the shared frame to a single value, which it passes as the start of a range without an
 * end. A pressed day goes through pickOneDay together with the present value before it is
 * reported. The value and the visible month belong to the caller; the choice between days and
 * months is the one state kept here.
 */
import type { CalendarDate } from '@internationalized/date';
import { pickOneDay } from '@velmora/core/datetime/calendar-grid';
import { useState } from 'react';
import { CalendarFrame } from './calendar-frame';

export interface CalendarProps {
  value: CalendarDate | null;
  /** Any day of the visible month. */
  month: CalendarDate;
  today: CalendarDate;
  onChange: (date: CalendarDate | null) => void;
  onMonthChange: (month: CalendarDate) => void;
  onToday: () => void;
}

/** Picks one day. Pressing it again clears the value. */
export function Calendar({ value, onChange, ...frame }: CalendarProps) {
  const [monthView, setMonthView] = useState(false);
  return (
    <CalendarFrame
      {...frame}
      monthView={monthView}
      onMonthViewChange={setMonthView}
      picked={{ start: value, end: null }}
      isRange={false}
      onPick={(date) => onChange(pickOneDay(value, date))}
    />
  );
}
