import { holdFocus } from './hold-focus';
import { isImeKey } from './ime-key';
import { hearPageKeys } from './page-keys';

/**
 * In rich text, Tab indents lists and goes through tables, so it never leaves the text. An Escape that nothing else took
 * puts the focus around the text instead: Shift+Tab goes on from there, and Tab back into the text.
 */
export function stepOutOfRichText(root: HTMLElement): () => void {
  const hear = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || event.defaultPrevented || isImeKey(event)) return;
    const text = event.target instanceof HTMLElement && event.target.closest('.ProseMirror');
    if (text && text.parentElement && root.contains(text)) holdFocus(text.parentElement);
  };
  // React's own handlers run below the window, so they come first.
  return hearPageKeys('keydown', hear);
}
