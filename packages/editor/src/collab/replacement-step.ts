import { Extension } from '@tiptap/core';
import { isChangeOrigin } from '@tiptap/extension-collaboration';
import { Plugin, type EditorState, type Selection } from '@tiptap/pm/state';
import { ReplaceStep } from '@tiptap/pm/transform';
import type { EditorView } from '@tiptap/pm/view';
import { yUndoPluginKey } from '@tiptap/y-tiptap';
import type * as Y from 'yjs';
import { slashQueryAt } from '../content-editor/block-menus/slash-query';

/** Longer than every name in the list of blocks. */
const LONGEST_COMMAND = 20;

/**
 * Yjs adds a change to the last undo step if that is less than half a second old. Words that were typed and deleted in
 * the same step are lost, since neither undo nor redo brings them back. So what changes selected words or blocks begins
 * a step of its own, and so does a paste, and the first deletion after something else. An input method also changes its
 * own characters, which belong to one step.
 *
 * A typed "/h1" and the heading that it makes are one step, however slowly it was typed.
 */
export const ReplacementStep = Extension.create({
  name: 'replacementStep',
  onCreate() {
    const { editor } = this;
    let wasDeletion = false;
    let isCommand = false;
    editor.on('beforeTransaction', ({ transaction }) => {
      const { docChanged, steps, selection } = transaction;
      if (isChangeOrigin(transaction)) return;
      const wasCommand = isCommand;
      isCommand =
        endsInCommand(selection) && (wasCommand || (docChanged && !endsInCommand(editor.state.selection)));
      if (!docChanged) return;
      const { composing } = editor.view;
      const isDeletion =
        !composing && steps.every((step) => step instanceof ReplaceStep && step.slice.size === 0);
      const undo = undoManagerOf(editor.state);
      if (wasCommand && undo?.lastChange) undo.lastChange = Date.now();
      else if (isCommand || (!composing && (!editor.state.selection.empty || (isDeletion && !wasDeletion))))
        undo?.stopCapturing();
      wasDeletion = isDeletion;
    });
  },
  addProseMirrorPlugins() {
    const paste = ({ state }: EditorView) => undoManagerOf(state)?.stopCapturing();
    return [new Plugin({ props: { handleDOMEvents: { paste } } })];
  },
});

const undoManagerOf = (state: EditorState): Y.UndoManager | undefined =>
  yUndoPluginKey.getState(state)?.undoManager;

function endsInCommand({ $from }: Selection): boolean {
  const typed = slashQueryAt($from);
  return typed !== null && typed.query.length < LONGEST_COMMAND;
}
