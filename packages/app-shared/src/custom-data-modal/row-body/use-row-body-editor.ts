import type { Editor } from '@tiptap/core';
import type { BodyDoc } from '@velmora/core/document/body-doc';
import { holdValue } from '@velmora/hooks/shared/hold-value';
import { useLayoutEffect, useState } from 'react';

export interface EditorFollowers {
  /** Lets the live body read the row's log into the new editor. */
  attach(): void;
  onReady(editor: Editor): void;
}

/**
 * The editor of a row's body. It is null while 內容 is hidden. Screens use `editor`. The live body uses `readBody`, which
 * has a new editor before the screen is rendered again, and never returns one that is being closed.
 */
export function useRowBodyEditor(bodyShown = true) {
  const [drawn, setDrawn] = useState<Editor | null>(null);
  const [held] = useState(() => holdValue<Editor | null>(null));
  const [readBody] = useState(() => () => held.read()?.getJSON() as BodyDoc | undefined);
  if (!bodyShown && drawn) setDrawn(null);
  const editor = bodyShown ? drawn : null;
  useLayoutEffect(() => held.set(editor), [held, editor]);

  return {
    editor,
    readBody,
    ready(next: Editor, { attach, onReady }: EditorFollowers) {
      held.set(next);
      setDrawn(next);
      attach();
      onReady(next);
    },
  };
}
