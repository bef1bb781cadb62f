import { isSameDay, type CalendarDate } from '@internationalized/date';
import {
  calendarHeading,
  dayLabel,
  focusableDay,
  isCalendarArrowKey,
  isInMonth,
  isPreviewed,
  isSelected,
  isTodayIn,
  monthWeeks,
  moveFocus,
  WEEKDAY_LABELS,
  type DayRange,
} from '@velmora/core/datetime/calendar-grid';
import { useEffect, useRef, useState, type KeyboardEvent } from 'react';

const HEAD_CELL_CLASS = 'size-9 text-center text-xs font-normal text-muted';

const CELL_TRIGGER_CLASS =
  'flex size-9 cursor-pointer items-center justify-center rounded-md text-sm tabular-nums transition-colors hover:bg-primary-wash hover:text-primary-ink data-highlighted:bg-primary-wash data-highlighted:text-primary-ink data-outside-view:text-muted data-selected:bg-primary data-selected:text-white data-today:font-semibold';

export interface DayGridProps {
  month: CalendarDate;
  today: CalendarDate;
  /** The picked range. A single day is stored as its start. */
  picked: DayRange;
  /** If true and only the start is picked, the range up to the hovered or focused day is shown. */
  isRange: boolean;
  onPick: (date: CalendarDate) => void;
  onMonthChange: (month: CalendarDate) => void;
}

/** The days of a month in weeks that start on Sunday. Tab stops at one of them, and the arrow keys reach all others. */
export function DayGrid({ month, today, picked, isRange, onPick, onMonthChange }: DayGridProps) {
  const [focused, setFocused] = useState<CalendarDate | null>(null);
  const grid = useRef<HTMLTableElement>(null);
  const wanted = useRef<string>(null);
  const stop = focusableDay(month, picked, focused, today);

  // The day may be in a month that is not rendered yet, so it is searched after each render.
  useEffect(() => {
    if (wanted.current === null) return;
    const day = grid.current?.querySelector<HTMLElement>(
      `[data-value="${wanted.current}"]:not([data-outside-view])`,
    );
    if (!day) return;
    wanted.current = null;
    day.focus();
  });

  const press = (event: KeyboardEvent, date: CalendarDate) => {
    if (event.key === 'Enter' || event.key === ' ') {
      event.preventDefault();
      onPick(date);
    } else if (isCalendarArrowKey(event.key)) {
      event.preventDefault();
      const next = moveFocus(date, event.key, month);
      wanted.current = next.focused.toString();
      setFocused(next.focused);
      if (next.month !== month) onMonthChange(next.month);
    }
  };

  const drawDay = (date: CalendarDate) => {
    const isInside = isInMonth(date, month);
    const isPicked = isSelected(date, picked);
    const stopIndex = isSameDay(date, stop) ? 0 : -1;
    return (
      <div
        role="button"
        tabIndex={isInside ? stopIndex : undefined}
        aria-label={dayLabel(date)}
        aria-pressed={isRange ? isPicked : undefined}
        data-value={date.toString()}
        data-selected={mark(isPicked)}
        data-highlighted={mark(isRange && isPreviewed(date, picked, focused))}
        data-today={mark(isTodayIn(date, today))}
        data-outside-view={mark(!isInside)}
        className={CELL_TRIGGER_CLASS}
        // The second click of a double click would clear the day again.
        onClick={({ detail }) => detail < 2 && onPick(date)}
        onKeyDown={(event) => press(event, date)}
        onFocus={() => setFocused(date)}
        onPointerEnter={isRange ? () => setFocused(date) : undefined}
      >
        {date.day}
      </div>
    );
  };

  return (
    <table
      ref={grid}
      role="grid"
      aria-label={calendarHeading(month, false)}
      className="border-separate border-spacing-0"
      onPointerLeave={isRange ? () => setFocused(null) : undefined}
    >
      <thead>
        <tr>
          {WEEKDAY_LABELS.map((label) => (
            <th key={label} scope="col" className={HEAD_CELL_CLASS}>
              {label}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {monthWeeks(month).map((week) => (
          <tr key={String(week[0])}>
            {week.map((date) => (
              <td
                key={String(date)}
                role="gridcell"
                aria-selected={(!isRange && isSelected(date, picked)) || undefined}
                className="p-0"
              >
                {drawDay(date)}
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  );
}

/** Returns the value of an attribute that is either present or not. */
function mark(isOn: boolean): '' | undefined {
  return isOn ? '' : undefined;
}
