import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect } from 'react';

/**
 * Reports each change of the box's height before it is painted. The browser grows the text area by itself
 * (`field-sizing`), because measuring it by hand would collapse it for a moment and scroll the list above it.
 */
export function useBoxFit(frame: HTMLElement | null, onHeightChange?: () => void): void {
  const latestOnChange = useLatest(onHeightChange);
  useEffect(() => {
    if (!frame) return;
    let height = frame.offsetHeight;
    const observer = new ResizeObserver(() => {
      if (frame.offsetHeight === height) return;
      height = frame.offsetHeight;
      latestOnChange.read()?.();
    });
    observer.observe(frame);
    return () => observer.disconnect();
  }, [frame, latestOnChange]);
}
