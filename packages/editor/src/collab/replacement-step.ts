import { Extension } from '@tiptap/core';
import { isChangeOrigin } from '@tiptap/extension-collaboration';
import { ReplaceStep } from '@tiptap/pm/transform';
import { yUndoPluginKey } from '@tiptap/y-tiptap';

/**
 * Yjs adds a change to the last undo step if that is less than half a second old. Words that were typed and deleted in
 * the same step are lost, since neither undo nor redo brings them back. So what changes selected words or blocks begins
 * a step of its own, and so does the first deletion after something else. An input method also changes its own
 * characters, which belong to one step.
 */
export const ReplacementStep = Extension.create({
  name: 'replacementStep',
  onCreate() {
    const { editor } = this;
    let wasDeletion = false;
    editor.on('beforeTransaction', ({ transaction }) => {
      const { docChanged, steps } = transaction;
      if (!docChanged || isChangeOrigin(transaction)) return;
      const { composing } = editor.view;
      const isDeletion =
        !composing && steps.every((step) => step instanceof ReplaceStep && step.slice.size === 0);
      if (!composing && (!editor.state.selection.empty || (isDeletion && !wasDeletion)))
        yUndoPluginKey.getState(editor.state)?.undoManager.stopCapturing();
      wasDeletion = isDeletion;
    });
  },
});
