import { focusIsHeld } from '@velmora/core/web/keyboard/focus-is-held';
import type { Editor } from '@tiptap/core';
import { useLayoutEffect, useRef } from 'react';

/**
 * A body that becomes read-only loses the focus. When it can be edited again it gets the focus back, unless another
 * element has it.
 */
export function useEditable(editor: Editor | null, editable: boolean): void {
  const hadFocus = useRef(false);
  useLayoutEffect(() => {
    if (!editor) return;
    if (!editable) hadFocus.current = editor.isFocused;
    // Ends a running composition. A read-only editor would not notice its end, and would keep waiting for it.
    if (!editable && editor.view.composing) editor.view.dom.blur();
    editor.setEditable(editable);
    if (editable && hadFocus.current && !focusIsHeld()) editor.view.focus();
  }, [editor, editable]);
}
