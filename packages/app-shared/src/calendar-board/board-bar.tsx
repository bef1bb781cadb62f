import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import { barClockOf } from '@velmora/core/calendar/calendar-text';
import type { WeekBar } from '@velmora/core/calendar/week-bars';
import { cn } from '@velmora/core/cn';
import { memo, type CSSProperties, type PointerEvent } from 'react';
import { BarFace } from './bar-face';
import { DAY_LINE_HEIGHT, LANE_HEIGHT } from './board-bars';

/** These stay the same functions from draw to draw, or every bar would be drawn again at each step of a drag. */
export interface BarHandlers {
  /** Without it a bar is no button. */
  onOpen?: ((event: CalendarEvent) => void) | undefined;
  onBarPointerDown?: ((bar: WeekBar, press: PointerEvent<HTMLElement>) => void) | undefined;
  /** Without it no bar has a grip. */
  onGripPointerDown?: ((event: CalendarEvent, press: PointerEvent<HTMLElement>) => void) | undefined;
}

interface BoardBarProps extends BarHandlers {
  bar: WeekBar;
  zone: string;
  /** Its copy is being moved. */
  hidden: boolean;
  /** It lies over the other bars. */
  raised: boolean;
}

/** A gesture looks for the day under the pointer, so the bars let it through. */
const PRESSED_CLASS = 'pointer-events-auto in-data-gesturing:pointer-events-none';

/** An event in one week. A square end says that it goes on in the week before or after. */
export const BoardBar = memo(function BoardBar(props: BoardBarProps) {
  const { bar, zone, hidden, raised, onOpen, onBarPointerDown, onGripPointerDown } = props;
  const { event, continuesBefore, continuesAfter } = bar;
  const { editable, isRange } = event.extendedProps;
  const open = onOpen && (() => onOpen(event));
  return (
    <li
      className={cn('pointer-events-none absolute', raised && 'z-10', hidden && 'opacity-0')}
      style={placeOf(bar)}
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
          open && 'cursor-pointer hover:brightness-97 dark:hover:brightness-110',
        )}
        onClick={open}
        onPointerDown={onBarPointerDown && ((press) => onBarPointerDown(bar, press))}
      />
      {onGripPointerDown && !continuesAfter && editable && isRange && (
        // The keyboard opens the event, whose row has a field for its end.
        <span
          aria-hidden
          data-test="board-bar-grip"
          className={cn(PRESSED_CLASS, 'absolute inset-y-0 -right-1 w-2 cursor-ew-resize')}
          onClick={open}
          onPointerDown={(press) => onGripPointerDown(event, press)}
        />
      )}
    </li>
  );
});

/** Bars keep a little off the lines between the days, except where they go on. */
const END_GAP = 3;

function placeOf({ startColumn, span, continuesBefore, continuesAfter, lane }: WeekBar): CSSProperties {
  const [left, right] = [continuesBefore ? 0 : END_GAP, continuesAfter ? 0 : END_GAP + 1];
  return {
    top: DAY_LINE_HEIGHT + LANE_HEIGHT * lane,
    left: `calc(${(startColumn / 7) * 100}% + ${left}px)`,
    width: `calc(${(span / 7) * 100}% - ${left + right}px)`,
  };
}
