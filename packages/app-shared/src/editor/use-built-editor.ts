import { Editor, type EditorOptions } from '@tiptap/core';
import { useCallback, useEffect, useRef, useState } from 'react';

/**
 * Creates one editor in the element with the ref `attachRoot`, and destroys it when the component is unmounted. Changes
 * in the editor never render the component.
 */
export function useBuiltEditor(options: Partial<EditorOptions>) {
  const [built, setBuilt] = useState<{ editor: Editor; root: HTMLElement } | null>(null);
  const isBuilt = useRef(false);
  /** This is null only during the first render, so never when something is painted. */
  const editor = built?.editor ?? null;

  // React attaches a ref again in strict mode and after a suspense. The editor and the typed text are kept in both
  // cases.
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
      // The editor is destroyed later, because the components around it are cleaned up after this hook and still need
      // its view.
      queueMicrotask(() => isDrawn.current || editor?.destroy());
    };
  }, [editor]);

  return { editor, root: built?.root ?? null, attachRoot };
}
