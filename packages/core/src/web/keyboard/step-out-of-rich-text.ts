import { holdFocus } from './hold-focus';
import { isImeKey } from './ime-key';
import { listenToPageKeys } from './page-keys';

/**
 * In formatted text, Tab indents lists and moves between table cells, so it cannot leave the text. If nothing else uses
 * Escape, it moves the focus to the element around the text. Shift+Tab then moves on, and Tab returns to the text.
 */
export function stepOutOfRichText(root: HTMLElement): () => void {
  const handle = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || event.defaultPrevented || isImeKey(event)) return;
    const text = event.target instanceof HTMLElement && event.target.closest('.ProseMirror');
    if (text && text.parentElement && root.contains(text)) holdFocus(text.parentElement);
  };
  // React's handlers are called before those of the window, so they have priority.
  return listenToPageKeys('keydown', handle);
}
