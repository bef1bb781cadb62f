import { useCallback, useId, useMemo, useRef, type ReactNode } from 'react';
import { boardWeeksOf } from '@velmora/core/calendar/board-weeks';
import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import { boardWeekdaysOf, formatMonthTitle, barClockOf } from '@velmora/core/calendar/calendar-text';
import type { CalendarFeed } from '@velmora/core/calendar/reported-feed';
import type { WeekStart } from '@velmora/core/datetime/calendar-grid';
import { APP_MAIN_BACKGROUND } from '@velmora/core/layout/app-backgrounds';
import { cn } from '@velmora/core/look/cn';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { BarFace } from './bar-face';
import type { BoardEditing, MovingBar } from './board-gestures';
import { BoardGrid } from './board-grid';
import { BoardHeader } from './board-header';
import { useBoardEditing } from './use-board-editing';
import { useBoardFeed } from './use-board-feed';
import { useMonthInView } from './use-month-in-view';
import { useShownMonth } from './use-shown-month';

export interface CalendarBoardProps {
  /** Reads one month. It reports its own errors, and the board then keeps showing the events that it has. */
  feed: CalendarFeed;
  /** Returns the events with the changes that are being saved. */
  withChanges?: (events: CalendarEvent[]) => CalendarEvent[];
  /** If one of these two changes, the month is read again. */
  refetchKey?: string;
  rereads?: number;
  onEventClick?: (rowId: string, title: string, viewId: string) => void;
  /** Without it, the board is read-only. */
  editing?: BoardEditing;
  zone: string;
  weekStart?: WeekStart;
  /** Controls of the page, shown in the bar above the month. */
  headerActions?: ReactNode;
  /** Whether the header stays in view while the page scrolls. The weekdays always do. */
  stickyHeader?: boolean;
}

const asRead = (events: CalendarEvent[]) => events;

/** A month of events. It is as tall as they need and does not scroll by itself. */
export function CalendarBoard({
  feed,
  withChanges = asRead,
  refetchKey = '',
  rereads = 0,
  onEventClick,
  editing,
  zone,
  weekStart = 'sunday',
  headerActions,
  stickyHeader = false,
}: CalendarBoardProps) {
  const titleId = useId();
  const { shown, today, ...steps } = useShownMonth(zone);
  const { month } = shown;
  const weeks = useMemo(() => boardWeeksOf({ month, today, weekStart }), [month, today, weekStart]);
  const weekdays = useMemo(() => boardWeekdaysOf(weekStart), [weekStart]);
  const { events: read, isWaiting } = useBoardFeed({
    feed,
    weeks,
    zone,
    readKey: `${refetchKey}\0${rereads}`,
  });
  const events = useMemo(() => withChanges(read), [withChanges, read]);
  const { moving, ...board } = useBoardEditing({ editing, zone, weeks, events });

  const latestClick = useLatest(onEventClick);
  const openEvent = useCallback(
    ({ title, extendedProps: { rowId, viewId } }: CalendarEvent) =>
      latestClick.read()?.(rowId, title, viewId),
    [latestClick],
  );

  const card = useRef<HTMLDivElement>(null);
  useMonthInView(card, shown, events);

  return (
    <div ref={card} data-test="calendar-board" className={cn(APP_MAIN_BACKGROUND, 'rounded-xl')}>
      <BoardHeader
        titleId={titleId}
        title={formatMonthTitle(month)}
        isWaiting={isWaiting}
        actions={headerActions}
        sticky={stickyHeader}
        todayIsShown={steps.todayIsShown}
        onPrevious={steps.showPrevious}
        onNext={steps.showNext}
        onToday={steps.showToday}
      />
      <BoardGrid
        titleId={titleId}
        weekdays={weekdays}
        weeks={weeks}
        underStickyHeader={stickyHeader}
        zone={zone}
        hiddenId={moving?.event.id ?? null}
        onOpen={onEventClick && openEvent}
        {...board}
      />
      {moving && <BoardDraggedBar moving={moving} zone={zone} />}
    </div>
  );
}

/** The copy of a bar that follows the pointer. */
export function BoardDraggedBar({ moving, zone }: { moving: MovingBar; zone: string }) {
  const { event, left, top, width } = moving;
  return (
    <div
      aria-hidden
      data-test="board-dragged-bar"
      className="pointer-events-none fixed top-0 left-0 z-40 opacity-75 will-change-transform"
      style={{ width, transform: `translate(${left}px, ${top}px)` }}
    >
      <BarFace event={event} clock={barClockOf(event, zone)} className="rounded-md shadow-md" />
    </div>
  );
}
