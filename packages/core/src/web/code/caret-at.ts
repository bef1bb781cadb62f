import type { EditorView } from '@codemirror/view';

/** The place in the text nearest to a point of the window. None while the editor has no layout yet. */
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
