import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useLayoutEffect, useRef } from 'react';

export interface AppDrawnProps {
  element: HTMLElement | null;
  onDrawn(element: HTMLElement): void;
}

/**
 * Reports that an app is drawn, or the screen that replaces a failed app. Next to an app, it is in the same `Suspense`,
 * so its effect only runs when the app's code has loaded. The effect runs before the browser paints, because the enter
 * animation starts with an invisible app, which would otherwise flash.
 */
export function AppDrawn({ element, onDrawn }: AppDrawnProps) {
  const latestOnDrawn = useLatest(onDrawn);
  const hasReported = useRef(false);
  useLayoutEffect(() => {
    if (!element || hasReported.current) return;
    hasReported.current = true;
    latestOnDrawn.read()(element);
  }, [element, latestOnDrawn]);
  return null;
}
