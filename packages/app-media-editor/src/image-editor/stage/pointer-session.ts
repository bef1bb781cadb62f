import { useEffect, useState } from 'react';

/** The drags of one part of the screen, one at a time. */
export interface PointerSession {
  /**
   * Follows the pointer over the whole window until it is let go. A drag that is still under way ends first.
   * `onEnd` is called exactly once, with null when the drag was cut short.
   */
  track(onMove: (event: PointerEvent) => void, onEnd: (event: PointerEvent | null) => void): void;
}

/** The same session for the component's life. Its drag ends when the component goes. */
export function usePointerSession(): PointerSession {
  const [session] = useState(createPointerSession);
  useEffect(() => session.stop, [session]);
  return session;
}

export function createPointerSession(): PointerSession & { stop(): void } {
  let endDrag: ((event: PointerEvent | null) => void) | null = null;
  const stop = () => endDrag?.(null);
  return {
    track(onMove, onEnd) {
      stop();
      const end = (event: PointerEvent | null) => {
        window.removeEventListener('pointermove', onMove);
        window.removeEventListener('pointerup', end);
        window.removeEventListener('pointercancel', end);
        endDrag = null;
        onEnd(event);
      };
      window.addEventListener('pointermove', onMove);
      window.addEventListener('pointerup', end);
      window.addEventListener('pointercancel', end);
      endDrag = end;
    },
    stop,
  };
}
