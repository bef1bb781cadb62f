import { isCovered } from './page-keys';

/**
 * The browser remembers the typed changes of all text boxes in one list, so Ctrl+Z in a dialog would also undo what was
 * typed behind it before. This prevents that.
 */
export function keepUndoInFront(page: Document): () => void {
  const handle = (event: InputEvent) => {
    const box = event.target as Element;
    // Some covers leave a part of the page free, in which the person may still type.
    const hasFocus = box.contains(page.activeElement);
    if (!event.inputType.startsWith('history') || hasFocus || !isCovered(box)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  page.addEventListener('beforeinput', handle, true);
  return () => page.removeEventListener('beforeinput', handle, true);
}
