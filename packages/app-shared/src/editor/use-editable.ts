import { focusIsHeld } from '@velmora/core/web/keyboard/focus-is-held';
import type { Editor } from '@tiptap/core';
import { useLayoutEffect, useRef } from 'react';

/** A body loses the focus when it turns read-only. It gets it back with the right to type, unless it went elsewhere. */
export function useEditable(editor: Editor | null, editable: boolean): void {
  const hadFocus = useRef(false);
  useLayoutEffect(() => {
    if (!editor) return;
    if (!editable) hadFocus.current = editor.isFocused;
    // Ends the word that an input method is composing. Once the editor is read-only it would not hear of the end, and
    // would wait for it.
    if (!editable && editor.view.composing) editor.view.dom.blur();
    editor.setEditable(editable);
    if (editable && hadFocus.current && !focusIsHeld()) editor.view.focus();
  }, [editor, editable]);
}
