/*
 * Draws the coloured face of an event's bar, with its clock and title, as a button or as a plain
 * `div`. `BoardBar` uses it within the weeks and `BoardDraggedBar` for the copy under the pointer,
 * so both look alike.
 */
import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import { eventChipColor } from '@velmora/core/calendar/calendar-text';
import { cn } from '@velmora/core/look/cn';
import { UNTITLED_ROW } from '@velmora/core/custom-data/row/row-label';
import type { ComponentProps, CSSProperties } from 'react';

/** Only the title is clipped: in a full month, every further clipped element makes a drag slower. */
const FACE_CLASS =
  'flex h-5.5 w-full items-center gap-1.5 px-1.5 text-left text-xs whitespace-nowrap text-ink bg-[color-mix(in_oklab,var(--bar-color)_var(--wash),var(--color-surface-3))]';

interface BarFaceProps extends ComponentProps<'button'> {
  event: CalendarEvent;
  clock: string;
  /** Whether the bar can be pressed. */
  isButton?: boolean;
}

export function BarFace({ event, clock, isButton = false, className, style, ...rest }: BarFaceProps) {
  const look = {
    className: cn(FACE_CLASS, className),
    style: { ...style, '--bar-color': eventChipColor(event.color) } as CSSProperties,
  };
  // The placeholder appears if both parts are empty, as in the later weeks of an untitled event,
  // where `BoardBar` passes no clock.
  const words = (
    <>
      {clock !== '' && (
        <span data-test="board-bar-clock" className="shrink-0 font-medium">
          {clock}
        </span>
      )}
      {event.title !== '' && (
        <span dir="auto" data-test="board-bar-title" className="min-w-0 overflow-clip text-ellipsis">
          {event.title}
        </span>
      )}
      {clock === '' && event.title === '' && UNTITLED_ROW}
    </>
  );
  if (isButton) {
    return (
      <button type="button" {...rest} {...look}>
        {words}
      </button>
    );
  }
  // Handlers in `rest` are kept here too, so a bar that can't be opened can still be dragged.
  return (
    <div {...(rest as ComponentProps<'div'>)} {...look}>
      {words}
    </div>
  );
}
