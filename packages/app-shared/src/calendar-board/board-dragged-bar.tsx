/*
 * Places a bar's copy at the window position that the drag gesture computed. It ignores the
 * pointer, because the gesture looks up the day from the element underneath.
 */
import { barClockOf } from '@velmora/core/calendar/calendar-text';
import { BarFace } from './bar-face';
import type { MovingBar } from './board-gestures';

/** The copy of a bar that follows the pointer. */
export function BoardDraggedBar({ moving, zone }: { moving: MovingBar; zone: string }) {
  // `left` and `top` count from the window's corner, which is where the `fixed` element starts
  // before it is shifted.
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
