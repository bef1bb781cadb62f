import type { Editor } from '@tiptap/core';
import { useLayoutEffect, useRef } from 'react';

/** A body loses the focus when it turns read-only. It gets it back with the right to type, unless it went elsewhere. */
export function useEditable(editor: Editor | null, editable: boolean): void {
  const hadFocus = useRef(false);
  useLayoutEffect(() => {
    if (!editor) return;
    if (!editable) hadFocus.current = editor.isFocused;
    // This ends the input method's word. Otherwise no end is told, and the editor would wait for it from then on.
    if (!editable && editor.view.composing) editor.view.dom.blur();
    editor.setEditable(editable);
    if (editable && hadFocus.current && document.activeElement === document.body) editor.view.focus();
  }, [editor, editable]);
}
