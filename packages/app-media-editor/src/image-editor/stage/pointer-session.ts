import type { Point } from '@velmora/core/media-editor/image-editor/geometry';
import { followPointer } from '@velmora/core/web/pointer/follow-pointer';
import { useEffect, useState } from 'react';

/** The drags in one part of the screen. Only one runs at a time. */
export interface PointerSession {
  /**
   * Follows the pointer over the whole window until it is released. A drag that is still running ends first, so a
   * second finger must not start one: see `isMainPress`. `onEnd` is called exactly once: with the event that ended the
   * drag, or with null if another drag, a change to another window or the removal of the component ended it.
   */
  track(
    onMove: (event: PointerEvent) => void,
    onEnd: (event: PointerEvent | null) => void,
    press: Pick<PointerEvent, 'pointerId'>,
  ): void;
}

/** Whether it is a press of the main button, of a pen or of the first finger. */
export function isMainPress({ button, isPrimary }: Pick<PointerEvent, 'button' | 'isPrimary'>): boolean {
  return button === 0 && isPrimary;
}

/** The position of a pointer in the window. */
export function clientPointOf({ clientX, clientY }: Pick<PointerEvent, 'clientX' | 'clientY'>): Point {
  return { x: clientX, y: clientY };
}

/**
 * Returns all moves of a pointer event. The browser combines the moves between two frames, and without them a quick
 * curve would have corners.
 */
export function pathOf(event: PointerEvent): readonly PointerEvent[] {
  const moves = event.getCoalescedEvents();
  return moves.length > 0 ? moves : [event];
}

/** Returns the same session at each render. Its drag ends when the component is unmounted. */
export function usePointerSession(): PointerSession {
  const [session] = useState(createPointerSession);
  useEffect(() => session.stop, [session]);
  return session;
}

export function createPointerSession(): PointerSession & { stop(): void } {
  let stop = () => {};
  return {
    track(onMove, onEnd, press) {
      stop();
      const listening = new AbortController();
      const { signal } = listening;
      const end = (event: PointerEvent | null) => {
        if (signal.aborted) return;
        listening.abort();
        onEnd(event);
      };
      signal.addEventListener('abort', followPointer(press, { onMove, onRelease: end, onCancel: end }));
      window.addEventListener('blur', () => end(null), { signal });
      stop = () => end(null);
    },
    stop: () => stop(),
  };
}
