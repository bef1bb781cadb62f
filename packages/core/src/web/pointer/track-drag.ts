import type { Timers } from '../../time/timers';
import { hasMovedFar, trackPointer } from './track-pointer';

export interface DragPoint {
  /** The element under the pointer. Null for a touch that has not moved yet. */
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
 * Follows a press that may become a drag. With a mouse or a pen, it does after a small movement, and with a finger
 * after it was held still. Any other press stays a click. Returns the function that ends this early.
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
        isDragging ||= hasMovedFar(press, event);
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

/**
 * The browser also fires a click after a drag, which must have no effect. A click by the keyboard or after another
 * press is not affected.
 */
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
