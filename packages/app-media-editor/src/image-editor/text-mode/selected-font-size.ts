import type { Editor } from '@tiptap/core';
import { pickedLooks } from './picked-looks';

/** The size of the picked words in pixels. Null when they have several. */
export function selectedFontSize(editor: Editor): number | null {
  const [size = null, ...others] = pickedLooks(editor, 'fontSize');
  return others.length === 0 ? size : null;
}
