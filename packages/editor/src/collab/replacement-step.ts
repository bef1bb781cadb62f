import { Extension } from '@tiptap/core';
import { isChangeOrigin } from '@tiptap/extension-collaboration';
import { yUndoPluginKey } from '@tiptap/y-tiptap';

/**
 * Yjs adds a change to the last undo step if that is less than half a second old. Words that were typed and deleted in
 * the same step are lost, since neither undo nor redo brings them back. So what changes selected words or blocks begins
 * a step of its own. An input method also changes its own selected characters, which belong to one step.
 */
export const ReplacementStep = Extension.create({
  name: 'replacementStep',
  onCreate() {
    const { editor } = this;
    editor.on('beforeTransaction', ({ transaction }) => {
      if (!transaction.docChanged || isChangeOrigin(transaction) || editor.state.selection.empty) return;
      if (!editor.view.composing) yUndoPluginKey.getState(editor.state)?.undoManager.stopCapturing();
    });
  },
});
