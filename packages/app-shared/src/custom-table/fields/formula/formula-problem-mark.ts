import { StateEffect, StateField, type Text } from '@codemirror/state';
import { Decoration, EditorView, type DecorationSet } from '@codemirror/view';

/** Lines and columns start at 1. */
export interface FormulaProblemPlace {
  line: number;
  column: number;
  length: number;
}

/** Null removes the mark. */
export const markFormulaProblem = StateEffect.define<FormulaProblemPlace | null>();

const MARK = Decoration.mark({
  class: 'bg-danger-wash underline decoration-danger decoration-wavy underline-offset-4',
});

/** Marks the error that the site has found. The mark stays at its text while other text is changed. */
export const formulaProblemMark = StateField.define<DecorationSet>({
  create: () => Decoration.none,
  update(marks, { changes, effects, newDoc }) {
    const asked = effects.findLast((effect) => effect.is(markFormulaProblem));
    if (!asked) return marks.map(changes);
    const range = asked.value && rangeOf(asked.value, newDoc);
    return range ? Decoration.set(MARK.range(range.from, range.to)) : Decoration.none;
  },
  provide: (field) => EditorView.decorations.from(field),
});

/** The site may have checked a slightly longer text. If the position is after the end, the last character is marked. */
function rangeOf({ line, column, length }: FormulaProblemPlace, doc: Text) {
  const start = doc.line(Math.min(Math.max(1, line), doc.lines));
  const from = Math.min(start.from + Math.max(0, column - 1), start.to);
  const to = Math.min(from + Math.max(1, length), doc.length);
  if (from < to && doc.sliceString(from, to).trim()) return { from, to };
  return from > start.from ? { from: from - 1, to: from } : null;
}
