import type { Editor } from '@tiptap/core';
import { type TextStyle, textStyleOf } from './text-document';

/** The values of one look, such as the colour, in the picked words. Without any, the value for the next typed words. */
export function pickedLooks<Name extends keyof TextStyle>(
  { state }: Editor,
  name: Name,
): readonly (NonNullable<TextStyle[Name]> | null)[] {
  const { selection, storedMarks, doc } = state;
  const { from, to, empty, $from } = selection;
  if (empty) return [textStyleOf(storedMarks ?? $from.marks())[name] ?? null];
  const looks = new Set<NonNullable<TextStyle[Name]> | null>();
  doc.nodesBetween(from, to, ({ isText, marks }) => {
    if (isText) looks.add(textStyleOf(marks)[name] ?? null);
  });
  return [...looks];
}
