import { isImeKey } from '@velmora/core/web/keyboard/ime-key';
import { usePageKeys } from '@velmora/hooks/shared/use-page-keys';

/** Calls `toggle` for Ctrl+Shift+E or Cmd+Shift+E, wherever the focus is, except in a dialog. */
export function useModeShortcut(toggle: () => void): void {
  usePageKeys(
    (event) => {
      const isChord = (event.ctrlKey || event.metaKey) && event.shiftKey && !event.altKey;
      if (!isChord || event.key.toLowerCase() !== 'e' || isImeKey(event)) return;
      event.preventDefault();
      event.stopPropagation();
      if (!event.repeat) toggle();
    },
    // This runs in the capture phase, because the editor would otherwise handle the key as its own Ctrl+E or
    // Ctrl+Shift+E.
    { capture: true },
  );
}
