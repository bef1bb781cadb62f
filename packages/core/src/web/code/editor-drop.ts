import { EditorView } from '@codemirror/view';

// Exported here, so that components that accept drops need to load only this module.
export { caretAt } from './caret-at';
export { dropCursorLook, mappingDropCursor } from './drop-cursor';

/**
 * The editor under the pointer at the end of a drag. Beside the text, it is the only editor within `root`, or null if
 * there are several.
 */
export function editorFor(root: Element | null | undefined, target?: Element | null): EditorView | null {
  const aimedAt = target?.closest<HTMLElement>(EDITOR);
  if (aimedAt) return EditorView.findFromDOM(aimedAt);
  const within = root?.querySelectorAll<HTMLElement>(EDITOR) ?? [];
  return within.length === 1 ? EditorView.findFromDOM(within[0]!) : null;
}

const EDITOR = '.cm-editor';

/** Selects the inserted piece, so that the next keystroke replaces it if it is in the wrong place. */
export function selectDropped(root: Element | null | undefined, from: number, to: number): void {
  const editor = editorFor(root);
  if (!editor || to > editor.state.doc.length) return;
  editor.dispatch({ selection: { anchor: from, head: to } });
  editor.focus();
}

/**
 * Selects `piece` as soon as the editor within `root` has it at `from`. The editor may be replaced after a drop, and
 * the new one appears a render later. Returns the function that stops waiting.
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
