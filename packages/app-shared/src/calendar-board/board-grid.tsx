/*
 * Draws a month as a table: a row of weekday names that sticks while the page scrolls, then one
 * row for each week. The bars are laid out in two steps, first from the events as they stand, then
 * once more for an event whose end is being dragged. Each week row receives its own bars and
 * picked days, in a form that lets the memoised row skip a render when nothing of its own has
 * changed. Pointer handlers are passed down to the rows, while a press on the grid itself is
 * caught at the root.
 */
import type { BoardDay as Day } from '@velmora/core/calendar/board-weeks';
import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import { cn } from '@velmora/core/look/cn';
import { APP_MAIN_BACKGROUND } from '@velmora/core/layout/app-backgrounds';
import { preventScrollInTouchDrags } from '@velmora/core/web/pointer/touch-drags';
import { memo, useEffect, useMemo, useRef, type PointerEvent } from 'react';
import type { BarHandlers } from './board-bar';
import { boardBarsOf, boardBarsWhileStretching } from './board-bars';
import { BoardWeek } from './board-week';

interface BoardGridProps extends BarHandlers {
  titleId: string;
  weekdays: readonly { short: string; full: string }[];
  weeks: readonly (readonly Day[])[];
  /**
   * Puts the sticky weekdays at `top-22`, which matches the `h-22` of the sticky header. If the
   * two differ, a gap opens or the names slide under the header.
   */
  underStickyHeader: boolean;
  events: readonly CalendarEvent[];
  zone: string;
  /** The event whose copy is being moved. */
  hiddenId: string | null;
  /** The event whose end is being dragged, at its new length. */
  stretched: CalendarEvent | null;
  /**
   * Filtered for each week and joined into one string below, because `memo` compares strings by
   * value, while a freshly filtered array would differ on every render.
   */
  pickedDays: readonly string[];
  /** True during a drag. */
  gesturing: boolean;
  onGridPointerDown?: ((press: PointerEvent<HTMLElement>) => void) | undefined;
}

export const BoardGrid = memo(function BoardGrid(props: BoardGridProps) {
  const { titleId, weekdays, weeks, underStickyHeader, events, zone, hiddenId } = props;
  const { stretched, pickedDays, gesturing } = props;
  const { onGridPointerDown, onBarPointerDown, onGripPointerDown, onOpen } = props;
  // Does not depend on `stretched`, so dragging an end does not lay out all events again at each
  // step.
  const barsAtRest = useMemo(
    () => weeks.map((week) => boardBarsOf(week, events, zone)),
    [weeks, events, zone],
  );
  // Without a stretch this is the very same array, so the rows keep their bars by identity. Both
  // lists come from the same `weeks`, which is why the index always finds a match.
  const bars = useMemo(
    () =>
      stretched
        ? weeks.map((week, index) => boardBarsWhileStretching(week, barsAtRest[index]!, stretched, zone))
        : barsAtRest,
    [weeks, barsAtRest, stretched, zone],
  );
  const grid = useRef<HTMLDivElement>(null);
  // The empty dependency list attaches this once, to the element of the first render. The result
  // goes to React as the cleanup.
  useEffect(() => (grid.current ? preventScrollInTouchDrags(grid.current) : undefined), []);

  return (
    <div
      ref={grid}
      role="table"
      aria-labelledby={titleId}
      data-gesturing={gesturing ? '' : undefined}
      className="border-b border-line select-none"
      onPointerDown={onGridPointerDown}
    >
      <div
        role="row"
        data-test="board-weekdays"
        className={cn(
          APP_MAIN_BACKGROUND,
          'sticky z-20 -mb-px grid grid-cols-7 border-b border-gray-300 text-xs text-muted dark:border-gray-700',
          underStickyHeader ? 'top-22' : 'top-0',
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
          picked={pickedDays.filter((key) => week.some((day) => day.key === key)).join(' ')}
          hiddenId={hiddenId}
          raisedId={stretched?.id ?? null}
          onOpen={onOpen}
          onBarPointerDown={onBarPointerDown}
          onGripPointerDown={onGripPointerDown}
        />
      ))}
    </div>
  );
});
