import type { Editor } from '@tiptap/core';

/** ProseMirror reads the composed text into its document shortly after the composition has ended. */
const SETTLE_MS = 30;

/** Waits until the composition of an input method has ended, because a change near the caret would interrupt it. */
export async function compositionEnd(editor: Editor, givesUp = () => false): Promise<void> {
  while (!editor.isDestroyed && editor.view.composing && !givesUp()) {
    await new Promise((resolve) => setTimeout(resolve, SETTLE_MS));
    if (!editor.view.composing) await new Promise((resolve) => setTimeout(resolve, SETTLE_MS));
  }
}
