/*
 * Draws one calendar panel: a header, and below it either the months of a year or the days of a
 * month. It holds no state; the visible month and the view come in as props, and presses go out
 * through callbacks. The props besides its own three travel on to the day grid as one bundle.
 */
import type { CalendarDate } from '@internationalized/date';
import { stepMonth } from '@velmora/core/datetime/calendar-grid';
import { CalendarHeader } from './calendar-header';
import { DayGrid, type DayGridProps } from './day-grid';
import { MonthGrid } from './month-grid';

export interface CalendarFrameProps extends DayGridProps {
  monthView: boolean;
  onMonthViewChange: (monthView: boolean) => void;
  onToday: () => void;
}

/** The header above the days of a month, or above the months of a year. */
export function CalendarFrame({ monthView, onMonthViewChange, onToday, ...days }: CalendarFrameProps) {
  const { month, today, onMonthChange } = days;
  // Shared by the month list and the today button, which both end in the days view. The arrow
  // buttons bypass it, so stepping through the years leaves the months open.
  const showMonth = (next: CalendarDate) => {
    onMonthChange(next);
    onMonthViewChange(false);
  };
  return (
    <div className="mx-auto w-63 select-none">
      <CalendarHeader
        month={month}
        monthView={monthView}
        onToggleMonthView={() => onMonthViewChange(!monthView)}
        onToday={() => {
          showMonth(today);
          onToday();
        }}
        onStep={(direction) => onMonthChange(stepMonth(month, monthView, direction))}
      />
      {monthView ? (
        <MonthGrid month={month} onPick={(number) => showMonth(month.set({ month: number }))} />
      ) : (
        <DayGrid {...days} />
      )}
    </div>
  );
}
