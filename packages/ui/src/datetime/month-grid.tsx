/*
 * Draws the months as buttons, three to a row, marks the month of the given date both visibly and
 * for screen readers, and reports a press. It keeps no state, so the mark moves only once the
 * owner passes another `month`.
 */
import type { CalendarDate } from '@internationalized/date';
import { cn } from '@velmora/core/look/cn';
import { MONTH_NUMBERS } from '@velmora/core/datetime/calendar-grid';

export interface MonthGridProps {
  month: CalendarDate;
  /**
   * Gets only the number on the button, so the owner must add the year.
   */
  onPick: (month: number) => void;
}

/** The twelve months of the visible year. */
export function MonthGrid({ month, onPick }: MonthGridProps) {
  return (
    <div className="grid grid-cols-3 gap-1">
      {MONTH_NUMBERS.map((number) => (
        <button
          key={number}
          type="button"
          aria-current={number === month.month || undefined}
          className={cn(
            'h-12 cursor-pointer rounded-md text-sm transition-colors',
            number === month.month ? 'bg-primary text-white' : 'hover:bg-primary-wash hover:text-primary-ink',
          )}
          onClick={() => onPick(number)}
        >
          {number}月
        </button>
      ))}
    </div>
  );
}
