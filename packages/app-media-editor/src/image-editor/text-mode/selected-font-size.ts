import type { Editor } from '@tiptap/core';
import { selectedStyles } from './selected-styles';

/** Returns the font size of the selected text in pixels. Null if there are several. */
export function selectedFontSize(editor: Editor): number | null {
  const [size = null, ...others] = selectedStyles(editor, 'fontSize');
  return others.length === 0 ? size : null;
}
