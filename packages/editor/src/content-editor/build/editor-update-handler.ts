import type { Editor } from '@tiptap/core';
import type { Transaction } from '@tiptap/pm/state';
import type { BodyDoc } from '@velmora/core/document/body-doc';
import type { DocMode } from './editor-build-options';

export interface EditorUpdate {
  editor: Editor;
  transaction: Transaction;
}

export interface EditorUpdateHandlers {
  docMode: DocMode;
  onDocChange(editor: Editor, transaction: Transaction): void;
  /** Only called in plain mode, because converting a long body at every keystroke would slow down typing. */
  onPlainUpdate?(body: BodyDoc): void;
  /** Called after every update, whether or not it changed the body. */
  onUpdate?(): void;
}

export function createEditorUpdateHandler(handlers: EditorUpdateHandlers): (update: EditorUpdate) => void {
  return ({ editor, transaction }) => {
    if (transaction.docChanged) {
      handlers.onDocChange(editor, transaction);
      if (handlers.docMode === 'plain') handlers.onPlainUpdate?.(editor.getJSON());
    }
    handlers.onUpdate?.();
  };
}
