import type { Point } from '@velmora/core/media-editor/image-editor/geometry';
import { useEffect, useState } from 'react';

/** The drags of one part of the screen, one at a time. */
export interface PointerSession {
  /**
   * Follows the pointer of a press over the whole window until it is let go. A drag that is still under way ends first,
   * so a second finger must not begin one: see `isMainPress`. `onEnd` is called exactly once, with null when the drag
   * was cut short.
   */
  track(
    onMove: (event: PointerEvent) => void,
    onEnd: (event: PointerEvent | null) => void,
    press: Pick<PointerEvent, 'pointerId'>,
  ): void;
}

/** A press of the main button, of a pen or of the first finger. */
export function isMainPress({ button, isPrimary }: Pick<PointerEvent, 'button' | 'isPrimary'>): boolean {
  return button === 0 && isPrimary;
}

/** Where a pointer is in the window. */
export function clientPointOf({ clientX, clientY }: Pick<PointerEvent, 'clientX' | 'clientY'>): Point {
  return { x: clientX, y: clientY };
}

/** The browser joins the moves between two frames into one event. A quick curve would have corners without them. */
export function pathOf(event: PointerEvent): readonly PointerEvent[] {
  const moves = event.getCoalescedEvents();
  return moves.length > 0 ? moves : [event];
}

/** The same session for the component's life. Its drag ends when the component goes. */
export function usePointerSession(): PointerSession {
  const [session] = useState(createPointerSession);
  useEffect(() => session.stop, [session]);
  return session;
}

export function createPointerSession(): PointerSession & { stop(): void } {
  let stop = () => {};
  return {
    track(onMove, onEnd, { pointerId }) {
      stop();
      const listening = new AbortController();
      const end = (event: PointerEvent | null) => {
        if (listening.signal.aborted) return;
        listening.abort();
        onEnd(event);
      };
      const hear = (type: 'pointermove' | 'pointerup' | 'pointercancel', act: typeof onMove) =>
        window.addEventListener(type, (event) => event.pointerId === pointerId && act(event), {
          signal: listening.signal,
        });
      // Where the release was not heard, as under a menu of the system, the next move holds no button.
      hear('pointermove', (event) => (event.buttons === 0 ? end(event) : onMove(event)));
      hear('pointerup', end);
      hear('pointercancel', end);
      window.addEventListener('blur', () => end(null), { signal: listening.signal });
      stop = () => end(null);
    },
    stop: () => stop(),
  };
}
