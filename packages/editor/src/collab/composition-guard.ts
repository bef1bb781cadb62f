import { type Editor, Extension } from '@tiptap/core';
import { Plugin } from '@tiptap/pm/state';
import { yUndoPluginKey } from '@tiptap/y-tiptap';
import { REMOTE } from '@velmora/core/document/update-origin';
import * as Y from 'yjs';
import { compositionEnd } from '../content-editor/media/composition-end';

/**
 * After this time without a sign, a composed word counts as given up. The browser reports no end for a word whose line
 * was removed.
 */
const ABANDONED_AFTER_MS = 30_000;

export interface CompositionGuard {
  /** Runs `apply` at once, or when the input method has finished its word. */
  whenNotComposing(apply: () => void): void;
  extension: Extension;
}

/**
 * Redrawing the line under an input method breaks its word off, and the half-typed signs stay in the body. So the
 * colleagues' changes wait for the end of the word. The word is also one step to undo, however slowly it was typed.
 */
export function createCompositionGuard(doc: Y.Doc): CompositionGuard {
  const waiting: (() => void)[] = [];
  let writer: Editor | null = null;
  let lastSignAt = 0;

  const isAbandoned = () => Date.now() - lastSignAt > ABANDONED_AFTER_MS;

  async function applyAtTheEnd(editor: Editor): Promise<void> {
    await compositionEnd(editor, isAbandoned);
    Y.transact(doc, () => waiting.splice(0).forEach((apply) => apply()), REMOTE, false);
  }

  function pluginOf(editor: Editor): Plugin {
    let isFirstSign = true;
    return new Plugin({
      props: {
        handleDOMEvents: {
          compositionstart() {
            writer = editor;
            isFirstSign = true;
            lastSignAt = Date.now();
          },
          compositionupdate({ state }) {
            // Yjs joins a change to the last undo step when that step is recent.
            const history = yUndoPluginKey.getState(state)?.undoManager;
            if (history && !isFirstSign) history.lastChange = Date.now();
            isFirstSign = false;
            lastSignAt = Date.now();
          },
        },
      },
    });
  }

  return {
    whenNotComposing(apply) {
      if (waiting.length > 0) return void waiting.push(apply);
      if (!writer || writer.isDestroyed || !writer.view.composing) return apply();
      waiting.push(apply);
      void applyAtTheEnd(writer);
    },
    extension: Extension.create({
      name: 'compositionGuard',
      addProseMirrorPlugins() {
        return [pluginOf(this.editor)];
      },
    }),
  };
}
