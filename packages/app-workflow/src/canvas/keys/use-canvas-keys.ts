import { usePageKeys } from '@velmora/hooks/shared/use-page-keys';
import { canvasShortcutOf, type CanvasShortcut } from './canvas-shortcut';
import { hasSelectedText, isInInput } from './is-in-input';

/** Handles the keyboard shortcuts of the canvas wherever the focus is, but not while the person types. */
export function useCanvasKeys(acts: Readonly<Record<CanvasShortcut, () => void>>): void {
  usePageKeys((press) => {
    if (press.defaultPrevented || press.isComposing || isInInput(press.target)) return;
    const shortcut = canvasShortcutOf(press);
    if (!shortcut) return;
    // The browser copies the selected text in this case.
    if ((shortcut === 'copy' || shortcut === 'cut') && hasSelectedText()) return;
    press.preventDefault();
    acts[shortcut]();
  });
}
