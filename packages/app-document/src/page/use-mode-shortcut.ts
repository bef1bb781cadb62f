import { isImeKey } from '@velmora/core/web/keyboard/ime-key';
import { useEffect } from 'react';

/** Ctrl+Shift+E or Cmd+Shift+E, wherever the focus is, except in a dialog. */
export function useModeShortcut(toggle: () => void): void {
  useEffect(() => {
    function onKeyDown(event: KeyboardEvent): void {
      const isChord = (event.ctrlKey || event.metaKey) && event.shiftKey && !event.altKey;
      if (!isChord || event.key.toLowerCase() !== 'e' || isImeKey(event)) return;
      if (event.target instanceof Element && event.target.closest('[role=dialog], [role=alertdialog]'))
        return;
      event.preventDefault();
      event.stopPropagation();
      if (!event.repeat) toggle();
    }
    // Captured, or the body would take the key for its own Ctrl+E or Ctrl+Shift+E first.
    window.addEventListener('keydown', onKeyDown, true);
    return () => window.removeEventListener('keydown', onKeyDown, true);
  }, [toggle]);
}
