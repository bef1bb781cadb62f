import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect } from 'react';
import { canvasShortcutOf, type CanvasShortcut } from './canvas-shortcut';
import { hasSelectedText, isElsewhere } from './is-elsewhere';

/** Hears the keys of the canvas, wherever on the page the focus is, but not while a person types. */
export function useCanvasKeys(isOn: () => boolean, acts: Readonly<Record<CanvasShortcut, () => void>>): void {
  const latest = useLatest({ isOn, acts });
  useEffect(() => {
    const hear = (press: KeyboardEvent) => {
      const now = latest.read();
      if (press.defaultPrevented || press.isComposing || !now.isOn() || isElsewhere(press.target)) return;
      const shortcut = canvasShortcutOf(press);
      if (!shortcut) return;
      // The browser then copies the selected text.
      if ((shortcut === 'copy' || shortcut === 'cut') && hasSelectedText()) return;
      press.preventDefault();
      now.acts[shortcut]();
    };
    window.addEventListener('keydown', hear);
    return () => window.removeEventListener('keydown', hear);
  }, [latest]);
}
