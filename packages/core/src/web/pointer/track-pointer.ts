import { systemTimers, type Timers } from '../../time/timers';
import { escapeCapture } from '../keyboard/escape-key';
import { listenToPageKeys } from '../keyboard/page-keys';
import { followPointer } from './follow-pointer';
import { beginTouchDrag } from './touch-drags';

/** A finger must be held still for this time, because it is also used for scrolling and tapping. */
export const TOUCH_HOLD_MS = 1000;
/** In pixels. After a movement of this length, a press is no longer a click. */
export const DRAG_DISTANCE = 5;

export interface PointerTrack {
  /** Called when the press counts: at once for a mouse or a pen, and after `TOUCH_HOLD_MS` for a touch. */
  onHeld?(isTouch: boolean): void;
  // Only called after `onHeld`.
  onMove?(event: PointerEvent): void;
  onEnd?(event: PointerEvent): void;
  /** The browser has cancelled the touch, or the person has pressed Escape. */
  onCancel?(): void;
}

/** Follows a press until the button or finger is released. Returns the function that ends this early. */
export function trackPointer(
  press: PointerEvent,
  { onHeld, onMove, onEnd, onCancel }: PointerTrack,
  timers: Timers = systemTimers,
): () => void {
  const pressed = press.target as Element;
  const page = pressed.ownerDocument;
  const isTouch = press.pointerType === 'touch';
  const keys = new AbortController();
  let isHeld = false;
  let releasePage = () => {};

  const hold = () => {
    isHeld = true;
    if (isTouch) {
      // Without this, all events of a touch would have the element on which it began as their target.
      if (pressed.hasPointerCapture(press.pointerId)) pressed.releasePointerCapture(press.pointerId);
      releasePage = beginTouchDrag(page);
    }
    onHeld?.(isTouch);
  };
  const stopWaiting = isTouch ? timers.after(TOUCH_HOLD_MS, hold) : () => {};
  const cancel = () => {
    stop();
    if (isHeld) onCancel?.();
  };
  const stopFollowing = followPointer(
    press,
    {
      onMove(event) {
        if (isHeld) onMove?.(event);
        else if (hasMovedFar(press, event)) stop();
      },
      onRelease(event) {
        stop();
        if (isHeld) onEnd?.(event);
      },
      onCancel: cancel,
    },
    page,
  );
  function stop() {
    keys.abort();
    stopFollowing();
    stopWaiting();
    releasePage();
    releasePage = () => {};
  }
  listenToPageKeys('keydown', (event) => escapeCapture(event, cancel, () => isHeld), {
    within: 'everywhere',
    capture: true,
    signal: keys.signal,
  });

  if (!isTouch) hold();
  return stop;
}

type Point = Pick<PointerEvent, 'clientX' | 'clientY'>;

export const hasMovedFar = (from: Point, to: Point): boolean =>
  Math.hypot(to.clientX - from.clientX, to.clientY - from.clientY) >= DRAG_DISTANCE;
