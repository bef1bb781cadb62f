import { isCovered } from './page-keys';

/**
 * Whether a dialog covers the text box. Some covers leave a part of the page free, in which the person may still type, so
 * the box that had the focus before the undo does not count.
 */
export const isBehindDialog = (box: Element, focused: Element | null): boolean =>
  !box.contains(focused) && isCovered(box);

/**
 * The browser remembers the typed changes of all text boxes in one list, so Ctrl+Z in a dialog would also undo what was
 * typed behind it before. This prevents that.
 */
export function keepUndoInFront(page: Document): () => void {
  const handle = (event: InputEvent) => {
    if (
      !event.inputType.startsWith('history') ||
      !isBehindDialog(event.target as Element, page.activeElement)
    )
      return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  page.addEventListener('beforeinput', handle, true);
  return () => page.removeEventListener('beforeinput', handle, true);
}
