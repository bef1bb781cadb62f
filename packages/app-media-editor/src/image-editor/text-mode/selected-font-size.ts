import type { Editor } from '@tiptap/core';
import { pickedLooks } from './picked-looks';

/** Returns the font size of the selected text in pixels. Null if there are several. */
export function selectedFontSize(editor: Editor): number | null {
  const [size = null, ...others] = pickedLooks(editor, 'fontSize');
  return others.length === 0 ? size : null;
}
