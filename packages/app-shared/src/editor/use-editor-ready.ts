import type { Editor } from '@tiptap/core';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect, useImperativeHandle, useRef } from 'react';
import type { ContentEditorProps } from './content-editor-props';

interface EditorReadyOptions extends Pick<ContentEditorProps, 'rootRef' | 'onReady'> {
  editor: Editor | null;
  root: HTMLElement | null;
}

/** Gives the editor and its element to the host. Call it after all other hooks, so that the editor is complete. */
export function useEditorReady({ editor, root, rootRef, onReady }: EditorReadyOptions): void {
  useImperativeHandle<HTMLElement | null, HTMLElement | null>(rootRef, () => root, [root]);

  const latestOnReady = useLatest(onReady);
  const reported = useRef<Editor | null>(null);
  useEffect(() => {
    if (!editor || !root || reported.current === editor) return;
    reported.current = editor;
    latestOnReady.read()?.(editor);
  }, [editor, root, latestOnReady]);
}
