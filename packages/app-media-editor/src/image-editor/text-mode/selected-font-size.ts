import type { Editor } from '@tiptap/core';
import { textStyleOf } from './text-document';

/** The size of the picked words in pixels. Null when they have several. */
export function selectedFontSize({ state }: Editor): number | null {
  const { selection, storedMarks, doc } = state;
  const { from, to, empty, $from } = selection;
  if (empty) return textStyleOf(storedMarks ?? $from.marks()).fontSize ?? null;
  const sizes = new Set<number | null>();
  doc.nodesBetween(from, to, ({ isText, marks }) => {
    if (isText) sizes.add(textStyleOf(marks).fontSize ?? null);
  });
  return sizes.size === 1 ? [...sizes][0]! : null;
}
