import type { EditorView } from '@codemirror/view';

/** The position in the text that is nearest to a point of the window. Null until the editor has a layout. */
export function caretAt(
  editor: EditorView | null | undefined,
  point: { x: number; y: number },
): number | null {
  if (!editor || editor.contentDOM.getClientRects().length === 0) return null;
  try {
    return editor.posAtCoords(point, false);
  } catch {
    return null;
  }
}
