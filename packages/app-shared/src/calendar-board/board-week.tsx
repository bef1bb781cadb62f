import type { BoardDay as Day } from '@velmora/core/calendar/board-weeks';
import type { WeekBar } from '@velmora/core/calendar/week-bars';
import { memo, useMemo } from 'react';
import type { BarHandlers } from './board-bar';
import { weekHeightOf } from './board-bars';
import { BoardDay } from './board-day';

interface BoardWeekProps extends BarHandlers {
  week: readonly Day[];
  bars: readonly WeekBar[];
  zone: string;
  /**
   * The keys of the picked days of this week, as one string, so that a week is only rendered again when its own days
   * change.
   */
  picked: string;
  hiddenId: string | null;
  raisedId: string | null;
}

export const BoardWeek = memo(function BoardWeek({ week, bars, picked, ...rest }: BoardWeekProps) {
  const barsByDay = useMemo(
    () => week.map((_, column) => bars.filter(({ startColumn }) => startColumn === column)),
    [week, bars],
  );
  return (
    // Its height does not depend on its content, so the browser can skip the weeks that are not in view.
    <div
      role="row"
      className="relative grid aspect-[81/10] w-full grid-cols-7 [content-visibility:auto]"
      style={{ minHeight: weekHeightOf(bars) }}
    >
      {week.map((day, column) => (
        <BoardDay
          key={day.key}
          day={day}
          picked={picked.includes(day.key)}
          bars={barsByDay[column]!}
          column={column}
          {...rest}
        />
      ))}
    </div>
  );
});
