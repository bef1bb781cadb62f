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

/**
 * If the line is drawn again during a composition, the input method stops and leaves unfinished characters in the
 * body. So changes of other people wait until the composition has ended. The composed text is also a single undo
 * step, however slowly it was typed.
 */
export function createCompositionGuard(doc: Y.Doc) {
  const waiting: (() => void)[] = [];
  let composingEditor: Editor | null = null;
  let lastInputAt = 0;

  const isAbandoned = () => Date.now() - lastInputAt > ABANDONED_AFTER_MS;

  async function applyAtTheEnd(editor: Editor): Promise<void> {
    await compositionEnd(editor, isAbandoned);
    Y.transact(doc, () => waiting.splice(0).forEach((apply) => apply()), REMOTE, false);
  }

  function pluginOf(editor: Editor): Plugin {
    let isFirstUpdate = true;
    return new Plugin({
      props: {
        handleDOMEvents: {
          compositionstart() {
            composingEditor = editor;
            isFirstUpdate = true;
            lastInputAt = Date.now();
          },
          compositionupdate({ state }) {
            // A change is added to the last undo step only if that step is recent. So the step counts as recent during
            // the whole composition.
            const history = yUndoPluginKey.getState(state)?.undoManager;
            if (history && !isFirstUpdate) history.lastChange = Date.now();
            isFirstUpdate = false;
            lastInputAt = Date.now();
          },
        },
      },
    });
  }

  return {
    /** Runs `apply` at once, or when the current composition of an input method has ended. */
    whenNotComposing(apply: () => void): void {
      if (waiting.length > 0) return void waiting.push(apply);
      if (!composingEditor || composingEditor.isDestroyed || !composingEditor.view.composing) return apply();
      waiting.push(apply);
      void applyAtTheEnd(composingEditor);
    },
    extension: Extension.create({
      name: 'compositionGuard',
      addProseMirrorPlugins() {
        return [pluginOf(this.editor)];
      },
    }),
  };
}
