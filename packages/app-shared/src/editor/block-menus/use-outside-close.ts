import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect } from 'react';

export interface OutsideClose {
  isOpen: () => boolean;
  /** Selectors of the popup and all its parts. */
  inside: readonly string[];
  close: () => void;
}

/** Closes a popup at the next press outside of it. */
export function useOutsideClose(options: OutsideClose): void {
  const latest = useLatest(options);
  useEffect(() => {
    const handle = ({ target }: PointerEvent) => {
      const { isOpen, inside, close } = latest.read();
      const isInside = target instanceof Element && inside.some((selector) => target.closest(selector));
      if (isOpen() && !isInside) close();
    };
    // This listens in the capture phase, because handlers of the page may stop the event.
    document.addEventListener('pointerdown', handle, true);
    return () => document.removeEventListener('pointerdown', handle, true);
  }, [latest]);
}
