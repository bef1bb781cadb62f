import { isCovered } from './page-keys';

/**
 * The browser remembers the typed changes of all text boxes in one list, so Ctrl+Z in a dialog would also undo what was
 * typed behind it before. This prevents that.
 */
export function keepUndoInFront(page: Document): () => void {
  const handle = (event: InputEvent) => {
    if (!event.inputType.startsWith('history') || !isCovered(event.target as Element)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  page.addEventListener('beforeinput', handle, true);
  return () => page.removeEventListener('beforeinput', handle, true);
}
