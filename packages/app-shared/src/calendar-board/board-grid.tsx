import type { BoardDay as Day } from '@velmora/core/calendar/board-weeks';
import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import { cn } from '@velmora/core/cn';
import { APP_MAIN_BACKGROUND } from '@velmora/core/layout/app-backgrounds';
import { memo, useMemo } from 'react';
import type { BarHandlers } from './board-bar';
import { boardBarsOf } from './board-bars';
import { BoardWeek } from './board-week';

interface BoardGridProps extends BarHandlers {
  titleId: string;
  weekdays: readonly { short: string; full: string }[];
  weeks: readonly (readonly Day[])[];
  underStickyHeader: boolean;
  events: readonly CalendarEvent[];
  zone: string;
}

export const BoardGrid = memo(function BoardGrid(props: BoardGridProps) {
  const { titleId, weekdays, weeks, underStickyHeader, events, zone, ...handlers } = props;
  const bars = useMemo(() => weeks.map((week) => boardBarsOf(week, events, zone)), [weeks, events, zone]);
  return (
    <div role="table" aria-labelledby={titleId} className="select-none">
      <div
        role="row"
        data-test="board-weekdays"
        className={cn(
          APP_MAIN_BACKGROUND,
          'sticky z-20 grid grid-cols-7 border-b border-gray-300 text-xs text-muted dark:border-gray-700',
          underStickyHeader ? 'top-18' : 'top-0',
        )}
      >
        {weekdays.map(({ short, full }) => (
          <div key={full} role="columnheader" aria-label={full} className="px-2 pb-1.5">
            {short}
          </div>
        ))}
      </div>
      {weeks.map((week, index) => (
        <BoardWeek
          key={week[0]!.key}
          week={week}
          bars={bars[index]!}
          zone={zone}
          picked=""
          hiddenId={null}
          raisedId={null}
          {...handlers}
        />
      ))}
    </div>
  );
});
