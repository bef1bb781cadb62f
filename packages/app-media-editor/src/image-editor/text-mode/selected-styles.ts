import type { Editor } from '@tiptap/core';
import { type TextStyle, textStyleOf } from './text-document';

/**
 * Returns the values of one style, such as the colour, in the selected text. Without a selection, it is the value for
 * the next typed text.
 */
export function selectedStyles<Name extends keyof TextStyle>(
  { state }: Editor,
  name: Name,
): readonly (NonNullable<TextStyle[Name]> | null)[] {
  const { selection, storedMarks, doc } = state;
  const { from, to, empty, $from } = selection;
  if (empty) return [textStyleOf(storedMarks ?? $from.marks())[name] ?? null];
  const styles = new Set<NonNullable<TextStyle[Name]> | null>();
  doc.nodesBetween(from, to, ({ isText, marks }) => {
    if (isText) styles.add(textStyleOf(marks)[name] ?? null);
  });
  return [...styles];
}
