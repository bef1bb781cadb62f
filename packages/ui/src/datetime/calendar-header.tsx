/*
 * Renders the row above a calendar: the heading, which doubles as the switch between days and
 * months, then the buttons for today, back and forward. It keeps no state and reports presses to
 * its owner. Both arrows pass a bare direction, and the owner decides whether that means a month
 * or a year; monthView changes the wording and the expanded state here.
 */
import type { CalendarDate } from '@internationalized/date';
import { calendarHeading } from '@velmora/core/datetime/calendar-grid';
import { Button } from '../button/button';
import { Icon } from '../button/icon';
import { IconButton } from '../button/icon-button';

export interface CalendarHeaderProps {
  month: CalendarDate;
  /** True if the twelve months are shown in place of the days. */
  monthView: boolean;
  onToggleMonthView: () => void;
  onToday: () => void;
  onStep: (direction: -1 | 1) => void;
}

export function CalendarHeader({
  month,
  monthView,
  onToggleMonthView,
  onToday,
  onStep,
}: CalendarHeaderProps) {
  return (
    <div className="mb-1 flex items-center gap-1">
      <Button
        variant="quiet"
        size="toolbar"
        aria-expanded={monthView}
        className="mr-auto px-2 font-semibold text-ink"
        onClick={onToggleMonthView}
      >
        {calendarHeading(month, monthView)}
      </Button>
      <Button variant="outline" size="toolbar" onClick={onToday}>
        今天
      </Button>
      <IconButton label={monthView ? '上一年' : '上個月'} onClick={() => onStep(-1)}>
        <Icon name="chevronLeft" />
      </IconButton>
      <IconButton label={monthView ? '下一年' : '下個月'} onClick={() => onStep(1)}>
        <Icon name="chevronRight" />
      </IconButton>
    </div>
  );
}
