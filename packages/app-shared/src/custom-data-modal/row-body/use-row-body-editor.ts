import type { Editor } from '@tiptap/core';
import type { BodyDoc } from '@velmora/core/document/body-doc';
import { holdValue } from '@velmora/hooks/shared/hold-value';
import { useLayoutEffect, useState } from 'react';

/**
 * The editor that draws a row's body. What is drawn reads `editor`. The live body reads through `read`, which lets go
 * of the editor in the very draw that hides 內容.
 */
export function useRowBodyEditor(bodyShown = true) {
  const [ready, setReady] = useState<Editor | null>(null);
  const [{ held, access }] = useState(createBodyAccess);
  if (!bodyShown && ready) setReady(null);
  const editor = bodyShown ? ready : null;
  useLayoutEffect(() => held.take(editor));

  return {
    editor,
    ...access,
    take(next: Editor) {
      held.take(next);
      setReady(next);
    },
  };
}

function createBodyAccess() {
  const held = holdValue<Editor | null>(null);
  return {
    held,
    access: { read: held.read, readBody: () => held.read()?.getJSON() as BodyDoc | undefined },
  };
}
