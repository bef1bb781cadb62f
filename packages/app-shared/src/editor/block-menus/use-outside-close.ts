import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect } from 'react';

export interface OutsideClose {
  isOpen: () => boolean;
  /** Selectors of the box itself and of all that belongs to it. */
  inside: readonly string[];
  close: () => void;
}

/** Closes a box at the next press beside it. */
export function useOutsideClose(options: OutsideClose): void {
  const latest = useLatest(options);
  useEffect(() => {
    const hear = ({ target }: PointerEvent) => {
      const { isOpen, inside, close } = latest.read();
      const isInside = target instanceof Element && inside.some((selector) => target.closest(selector));
      if (isOpen() && !isInside) close();
    };
    // Before the page's own handlers, which may keep a press to themselves.
    document.addEventListener('pointerdown', hear, true);
    return () => document.removeEventListener('pointerdown', hear, true);
  }, [latest]);
}
