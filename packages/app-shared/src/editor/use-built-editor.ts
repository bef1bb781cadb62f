import { Editor, type EditorOptions } from '@tiptap/core';
import { useCallback, useEffect, useRef, useState } from 'react';

export interface BuiltEditor {
  /** Null only until the commit that draws the root, so never at a paint. */
  editor: Editor | null;
  root: HTMLElement | null;
  /** The ref of the element that the editor is drawn in. */
  attachRoot(element: HTMLElement | null): void;
}

/** Builds one editor, once, and destroys it with its component. A transaction never renders that component. */
export function useBuiltEditor(options: Partial<EditorOptions>): BuiltEditor {
  const [built, setBuilt] = useState<{ editor: Editor; root: HTMLElement } | null>(null);
  const isBuilt = useRef(false);
  const editor = built?.editor ?? null;

  // React attaches a ref again in strict mode and after a suspense. The editor and what was typed outlive both.
  const attachRoot = useCallback(
    (root: HTMLElement | null) => {
      if (!root || isBuilt.current) return;
      isBuilt.current = true;
      setBuilt({ root, editor: new Editor({ ...options, element: root }) });
    },
    [options],
  );

  const isDrawn = useRef(false);
  useEffect(() => {
    isDrawn.current = true;
    return () => {
      isDrawn.current = false;
      // Later, since the parts around the editor are cleaned up after this hook and still need its view.
      queueMicrotask(() => isDrawn.current || editor?.destroy());
    };
  }, [editor]);

  return { editor, root: built?.root ?? null, attachRoot };
}
