import type { Editor } from '@tiptap/core';
import { editorBody, type EditorBody } from '@velmora/editor/collab/editor-body';
import { holdValue } from '@velmora/hooks/shared/hold-value';
import { useLayoutEffect, useState } from 'react';

export interface RowBodyEditor {
  /** Null while no body is drawn, or its editor is not ready. */
  editor: Editor | null;
  /** The editor at this moment, for the live body. */
  read(): Editor | null;
  body: EditorBody;
  /** Call it once the content editor is ready. */
  ready(editor: Editor, then: { attach(): void; onReady(editor: Editor): void }): void;
}

/** Holds the editor of a row's body, which comes and goes with the body while the box stays. */
export function useRowBodyEditor(bodyShown = true): RowBodyEditor {
  const [held, setHeld] = useState<Editor | null>(null);
  const [holder] = useState(() => holdValue<Editor | null>(null));
  const [commands] = useState(() => ({
    read: holder.read,
    body: editorBody(holder.read),
    ready(editor: Editor, { attach, onReady }: { attach(): void; onReady(editor: Editor): void }) {
      // The live body reads it at once, before the next draw.
      holder.take(editor);
      setHeld(editor);
      attach();
      onReady(editor);
    },
  }));

  // The content editor destroys its editor as it leaves, so the next one counts only once it is ready.
  if (!bodyShown && held) setHeld(null);
  const editor = bodyShown ? held : null;
  useLayoutEffect(() => holder.take(editor));
  return { editor, ...commands };
}
