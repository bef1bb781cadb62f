import { usePageKeys } from '@velmora/hooks/shared/use-page-keys';
import { canvasShortcutOf, type CanvasShortcut } from './canvas-shortcut';
import { hasSelectedText, isElsewhere } from './is-elsewhere';

/** Hears the keys of the canvas, wherever on the page the focus is, but not while a person types. */
export function useCanvasKeys(acts: Readonly<Record<CanvasShortcut, () => void>>): void {
  usePageKeys((press) => {
    if (press.defaultPrevented || press.isComposing || isElsewhere(press.target)) return;
    const shortcut = canvasShortcutOf(press);
    if (!shortcut) return;
    // The browser then copies the selected text.
    if ((shortcut === 'copy' || shortcut === 'cut') && hasSelectedText()) return;
    press.preventDefault();
    acts[shortcut]();
  });
}
