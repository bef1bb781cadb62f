import { type Editor, Extension } from '@tiptap/core';
import { Plugin } from '@tiptap/pm/state';
import { yUndoPluginKey } from '@tiptap/y-tiptap';
import { REMOTE } from '@velmora/core/document/update-origin';
import * as Y from 'yjs';
import { compositionEnd } from '../content-editor/media/composition-end';

/**
 * If nothing is typed for this long, a composition counts as cancelled. The browser does not report its end if the
 * line was removed.
 */
const ABANDONED_AFTER_MS = 30_000;

export interface CompositionGuard {
  /** Runs `apply` at once, or when the current composition of an input method has ended. */
  whenNotComposing(apply: () => void): void;
  extension: Extension;
}

/**
 * If the line is drawn again during a composition, the input method stops and leaves unfinished characters in the
 * body. So changes of other people wait until the composition has ended. The composed text is also a single undo
 * step, however slowly it was typed.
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
            // Yjs adds a change to the last undo step if that is recent.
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
