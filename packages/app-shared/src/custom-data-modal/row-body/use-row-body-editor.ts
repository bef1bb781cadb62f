import type { Editor } from '@tiptap/core';
import type { BodyDoc } from '@velmora/core/document/body-doc';
import { holdValue } from '@velmora/hooks/shared/hold-value';
import { useLayoutEffect, useState } from 'react';

export interface EditorFollowers {
  /** The live body's, which reads the log into the editor. */
  attach(): void;
  onReady(editor: Editor): void;
}

/**
 * The editor that draws a row's body, and none while 內容 is hidden. The screen draws from `editor`. The live body
 * reads through `readBody`, which knows a new editor before the screen draws again, and never reads one that goes.
 */
export function useRowBodyEditor(bodyShown = true) {
  const [drawn, setDrawn] = useState<Editor | null>(null);
  const [held] = useState(() => holdValue<Editor | null>(null));
  const [readBody] = useState(() => () => held.read()?.getJSON() as BodyDoc | undefined);
  if (!bodyShown && drawn) setDrawn(null);
  const editor = bodyShown ? drawn : null;
  useLayoutEffect(() => held.take(editor), [held, editor]);

  return {
    editor,
    readBody,
    ready(next: Editor, { attach, onReady }: EditorFollowers) {
      held.take(next);
      setDrawn(next);
      attach();
      onReady(next);
    },
  };
}
