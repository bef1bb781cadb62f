import type { BoardDay as Day } from '@velmora/core/calendar/board-weeks';
import type { WeekBar } from '@velmora/core/calendar/week-bars';
import { cn } from '@velmora/core/look/cn';
import { dayLabel } from '@velmora/core/datetime/calendar-grid';
import { memo } from 'react';
import { BoardBar, type BarHandlers } from './board-bar';

interface BoardDayProps extends BarHandlers {
  day: Day;
  picked: boolean;
  /** The bars that begin on this day. They may reach into the following cells. */
  bars: readonly WeekBar[];
  column: number;
  zone: string;
  hiddenId: string | null;
  raisedId: string | null;
}

export const BoardDay = memo(function BoardDay(props: BoardDayProps) {
  const { day, picked, bars, column, zone, hiddenId, raisedId, ...handlers } = props;
  return (
    <div
      role="cell"
      data-date={day.key}
      data-outside={day.inMonth ? undefined : ''}
      data-picked={picked ? '' : undefined}
      aria-label={dayLabel(day.date)}
      aria-current={day.isToday ? 'date' : undefined}
      // A bar may cover the following days, so each day is shown above the next one.
      style={{ zIndex: bars.some(({ event }) => event.id === raisedId) ? 8 : 7 - column }}
      className={cn(
        // The border is at the top of a day, because the background of the next week could cover it at the bottom.
        'min-w-0 border-t border-r border-line last:border-r-0',
        !day.inMonth && 'bg-surface-4 text-muted',
        picked && 'bg-primary/8 dark:bg-primary/16',
      )}
    >
      <div className="flex h-8 items-center px-1.5">
        <span
          className={cn(
            'px-1',
            day.isToday && 'min-w-6 rounded-full bg-primary text-center leading-6 font-semibold text-white',
          )}
        >
          {day.date.day === 1 && !day.isToday ? `${day.date.month} 月 1 日` : day.date.day}
        </span>
      </div>
      {bars.length > 0 && (
        <ul className="-mt-px flex flex-col">
          {bars.map((bar, index) => (
            <BoardBar
              key={bar.event.id}
              bar={bar}
              laneBefore={bars[index - 1]?.lane ?? -1}
              zone={zone}
              hidden={bar.event.id === hiddenId}
              raised={bar.event.id === raisedId}
              {...handlers}
            />
          ))}
        </ul>
      )}
    </div>
  );
});
