import { EditorView } from '@codemirror/view';

// What takes a drop loads this module on first use, and has everything about it here.
export { caretAt } from './caret-at';
export { dropCursorLook, mappingDropCursor } from './drop-cursor';

/**
 * The editor that a pointer was let go over. On the room around the text it is the only editor within `root`:
 * of several, none was aimed at.
 */
export function editorFor(root: Element | null | undefined, target?: Element | null): EditorView | null {
  const aimedAt = target?.closest<HTMLElement>(EDITOR);
  if (aimedAt) return EditorView.findFromDOM(aimedAt);
  const within = root?.querySelectorAll<HTMLElement>(EDITOR) ?? [];
  return within.length === 1 ? EditorView.findFromDOM(within[0]!) : null;
}

const EDITOR = '.cm-editor';

/** Selects what was dropped, so that the next key replaces a piece that fell in the wrong place. */
export function selectDropped(root: Element | null | undefined, from: number, to: number): void {
  const editor = editorFor(root);
  if (!editor || to > editor.state.doc.length) return;
  editor.dispatch({ selection: { anchor: from, head: to } });
  editor.focus();
}

/**
 * Selects `piece` as soon as the editor within `root` holds it at `from`: a drop may replace the box, and the new
 * one comes a draw later. Returns the function that ends the wait.
 */
export function selectDroppedOnceDrawn(
  root: Element | null | undefined,
  from: number,
  piece: string,
  selected: () => void,
): () => void {
  if (!root) return () => {};
  const to = from + piece.length;

  function selectIfDrawn(): boolean {
    if (editorFor(root)?.state.sliceDoc(from, to) !== piece) return false;
    selectDropped(root, from, to);
    selected();
    return true;
  }

  if (selectIfDrawn()) return () => {};
  const watch = new MutationObserver(() => {
    if (selectIfDrawn()) watch.disconnect();
  });
  watch.observe(root, { childList: true, subtree: true });
  return () => watch.disconnect();
}
