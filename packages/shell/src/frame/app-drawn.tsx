import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useLayoutEffect, useRef } from 'react';

export interface AppDrawnProps {
  element: HTMLElement | null;
  onDrawn(element: HTMLElement): void;
}

/**
 * Stands beside an app within one loading boundary, so that it first runs once the app's code has loaded. It
 * tells before the page paints: the enter motion begins with the app away.
 */
export function AppDrawn({ element, onDrawn }: AppDrawnProps) {
  const latestOnDrawn = useLatest(onDrawn);
  const isTold = useRef(false);
  useLayoutEffect(() => {
    if (!element || isTold.current) return;
    isTold.current = true;
    latestOnDrawn.read()(element);
  }, [element, latestOnDrawn]);
  return null;
}
