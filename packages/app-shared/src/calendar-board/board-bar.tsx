import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import { barClockOf } from '@velmora/core/calendar/calendar-text';
import type { WeekBar } from '@velmora/core/calendar/week-bars';
import { cn } from '@velmora/core/look/cn';
import { memo, type CSSProperties, type PointerEvent } from 'react';
import { BarFace } from './bar-face';
import { BAR_HEIGHT, LANE_HEIGHT } from './board-bars';

/** These functions must not change between renders, or every bar would be rendered again at each step of a drag. */
export interface BarHandlers {
  /** Without it, bars are not buttons. */
  onOpen?: ((event: CalendarEvent) => void) | undefined;
  onBarPointerDown?: ((bar: WeekBar, press: PointerEvent<HTMLElement>) => void) | undefined;
  /** Without it, bars cannot be stretched. */
  onGripPointerDown?: ((event: CalendarEvent, press: PointerEvent<HTMLElement>) => void) | undefined;
}

interface BoardBarProps extends BarHandlers {
  bar: WeekBar;
  /** The lane of the previous bar in the same day, or -1. */
  laneBefore: number;
  zone: string;
  /** True while the copy of this bar is being moved. */
  hidden: boolean;
  /** True if it must be shown above the other bars. */
  raised: boolean;
}

/** During a drag, the day under the pointer is looked up, so the bars ignore the pointer. */
const PRESSED_CLASS = 'pointer-events-auto in-data-gesturing:pointer-events-none';

/** The part of an event that lies in one week. A square end means that it continues in the week before or after. */
export const BoardBar = memo(function BoardBar(props: BoardBarProps) {
  const { bar, laneBefore, zone, hidden, raised, onOpen, onBarPointerDown, onGripPointerDown } = props;
  const { event, continuesBefore, continuesAfter } = bar;
  const { editable, isRange, isWithinDay } = event.extendedProps;
  const open = onOpen && (() => onOpen(event));
  return (
    <li
      className={cn('pointer-events-none flex', raised && 'relative z-10', hidden && 'opacity-0')}
      style={placeOf(bar, laneBefore)}
    >
      <BarFace
        event={event}
        clock={continuesBefore ? '' : barClockOf(event, zone)}
        isButton={open !== undefined}
        data-test="board-bar"
        data-event-id={event.id}
        className={cn(
          PRESSED_CLASS,
          !continuesBefore && 'rounded-l-md',
          !continuesAfter && 'rounded-r-md',
          // A CSS filter would raise the bar above its resize handle while the pointer is over it.
          open && 'cursor-pointer hover:[--wash:28%] dark:hover:[--wash:40%]',
        )}
        onClick={open}
        onPointerDown={onBarPointerDown && ((press) => onBarPointerDown(bar, press))}
      />
      {onGripPointerDown && !continuesAfter && editable && isRange && !isWithinDay && (
        // This handle needs no keyboard support, because the opened event has a field for its end.
        <span
          aria-hidden
          data-test="board-bar-grip"
          className={cn(PRESSED_CLASS, '-mx-1 w-2 shrink-0 cursor-ew-resize')}
          onClick={open}
          onPointerDown={(press) => onGripPointerDown(event, press)}
        />
      )}
    </li>
  );
});

/**
 * The space in pixels between the end of a bar and the border of its day. There is none where the event
 * continues in another week.
 */
const END_GAP = 3;

/**
 * The bar is placed within the cell of its first day. An absolute position would cost time in every frame of a drag.
 */
function placeOf(bar: WeekBar, laneBefore: number): CSSProperties {
  const { span, continuesBefore, continuesAfter, lane } = bar;
  const [left, right] = [continuesBefore ? 0 : END_GAP, continuesAfter ? 0 : END_GAP];
  return {
    marginTop: LANE_HEIGHT * (lane - laneBefore) - BAR_HEIGHT,
    marginLeft: left,
    // The borders of the cells are not part of their width.
    width: `calc(${span * 100}% + ${span - 1 - left - right}px)`,
  };
}
