import { Extension } from '@tiptap/core';
import { Plugin, PluginKey } from '@tiptap/pm/state';
import { yUndoPluginKey } from '@tiptap/y-tiptap';

/**
 * An undo puts the caret back to where it was before the change. The Yjs binding notes that place before each
 * transaction, and so also before one that was only appended to the change, such as the one that puts the caret behind a
 * paste. This keeps the place from before the change itself.
 */
export const CaretOfUndo = Extension.create({
  name: 'caretOfUndo',
  addProseMirrorPlugins: () => [
    new Plugin({
      key: new PluginKey('caretOfUndo'),
      state: {
        init: () => null,
        apply(transaction, _value, before, state) {
          const undo = yUndoPluginKey.getState(state);
          if (undo && transaction.getMeta('appendedTransaction'))
            undo.prevSel = yUndoPluginKey.getState(before)?.prevSel ?? null;
          return null;
        },
      },
    }),
  ],
});
