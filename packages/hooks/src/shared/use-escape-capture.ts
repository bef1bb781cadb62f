import { escapeCapture } from '@velmora/core/web/keyboard/escape-capture';
import { useEffect } from 'react';
import { useLatest } from './use-latest';

/**
 * While its component is on the page, takes Escape before every dialog. A box that is drawn while closed hands
 * an `isActive` that answers whether it is open.
 */
export function useEscapeCapture(onEscape: (event: KeyboardEvent) => void, isActive?: () => boolean): void {
  const latest = useLatest({ onEscape, isActive });
  useEffect(() => {
    const hear = (event: KeyboardEvent) => {
      const { onEscape: take, isActive: takesNow } = latest.read();
      escapeCapture(event, take, takesNow);
    };
    window.addEventListener('keydown', hear, true);
    return () => window.removeEventListener('keydown', hear, true);
  }, [latest]);
}
