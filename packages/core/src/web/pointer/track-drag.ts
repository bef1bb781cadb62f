import type { Timers } from '../../time/timers';
import { hasLeft, trackPointer } from './track-pointer';

export interface DragPoint {
  /** What lies under the pointer. Null for a touch that has not moved yet. */
  target: EventTarget | null;
  clientX: number;
  clientY: number;
}

export interface DragTrack {
  onDrag(point: DragPoint): void;
  onDrop(point: DragPoint): void;
  onCancel(): void;
}

/**
 * Follows a press that may become a drag: with a mouse or a pen once it has moved a little, with a finger once it was
 * held still. Any other press stays a click. Returns the function that stops it early.
 */
export function trackDrag(
  press: PointerEvent,
  { onDrag, onDrop, onCancel }: DragTrack,
  timers?: Timers,
): () => void {
  let isDragging = false;
  const { clientX, clientY } = press;
  return trackPointer(
    press,
    {
      onHeld(isTouch) {
        if (!isTouch) return;
        isDragging = true;
        onDrag({ target: null, clientX, clientY });
      },
      onMove(event) {
        isDragging ||= hasLeft(press, event);
        if (isDragging) onDrag(event);
      },
      onEnd(event) {
        if (!isDragging) return;
        swallowNextClick();
        onDrop(event);
      },
      onCancel() {
        if (!isDragging) return;
        swallowNextClick();
        onCancel();
      },
    },
    timers,
  );
}

/** The browser sends a click after a drag too. One from the keyboard, or after another press, is a click of its own. */
function swallowNextClick(): void {
  const listeners = new AbortController();
  const options = { capture: true, signal: listeners.signal };
  const end = () => listeners.abort();
  window.addEventListener('pointerdown', end, options);
  window.addEventListener(
    'click',
    (event) => {
      if (event.detail === 0) return;
      event.preventDefault();
      event.stopPropagation();
      end();
    },
    options,
  );
}
