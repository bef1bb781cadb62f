import type { Editor } from '@tiptap/core';

/** ProseMirror reads the composed word into its document shortly after the composition has ended. */
const SETTLE_MS = 30;

/** Waits while an input method is composing, since a change around the caret would break the word off. */
export async function compositionEnd(editor: Editor, givesUp = () => false): Promise<void> {
  while (!editor.isDestroyed && editor.view.composing && !givesUp()) {
    await new Promise((resolve) => setTimeout(resolve, SETTLE_MS));
    if (!editor.view.composing) await new Promise((resolve) => setTimeout(resolve, SETTLE_MS));
  }
}
