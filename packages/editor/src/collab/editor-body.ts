import type { Editor } from '@tiptap/core';
import type { BodyDoc } from '@velmora/core/document/body-doc';
import { BODY_SEED_META } from '@velmora/core/document/body-transaction';
import { putCaretNear } from '../content-editor/block-commands';
import { fittedBlocks } from '../content-editor/build/fitted-blocks';

export interface EditorBody {
  readBody(): BodyDoc | undefined;
  /** Replaces the whole body. This cannot be undone. */
  replaceBody(body: BodyDoc): void;
}

/** Reads and writes a whole body through the editor that is currently shown. */
export function editorBody(drawnEditor: () => Editor | null): EditorBody {
  return {
    readBody: () => drawnEditor()?.getJSON() as BodyDoc | undefined,
    replaceBody(body) {
      const editor = drawnEditor();
      if (editor && !editor.isDestroyed) replaceAllBlocks(editor, body, { addToHistory: false });
    },
  };
}

export function defaultBodyDoc(text: string): BodyDoc {
  const lines = text.split(/\r?\n/);
  return {
    type: 'doc',
    content: lines.map((line) => ({
      type: 'paragraph',
      ...(line && { content: [{ type: 'text', text: line }] }),
    })),
  };
}

/** Writes the default text of a new row into its body, unless the person has already typed something. */
export function writeDefaultBody(editor: Editor, text: string): void {
  if (editor.isDestroyed) return;
  const { childCount, firstChild } = editor.state.doc;
  if (childCount !== 1 || firstChild?.type.name !== 'paragraph' || firstChild.childCount > 0) return;
  replaceAllBlocks(editor, defaultBodyDoc(text), { [BODY_SEED_META]: true, addToHistory: false });
}

/** Replaces everything in one local change, and puts the caret at the beginning. */
function replaceAllBlocks(
  { state, schema, view }: Editor,
  body: BodyDoc,
  metas: Record<string, unknown>,
): void {
  const transaction = state.tr.replaceWith(0, state.doc.content.size, fittedBlocks(body, schema));
  putCaretNear(transaction, 0);
  for (const [key, value] of Object.entries(metas)) transaction.setMeta(key, value);
  view.dispatch(transaction);
}
