import type { Editor } from '@tiptap/core';
import { type MouseEvent, useCallback, useSyncExternalStore } from 'react';

/** What a control of the toolbar is handed. */
export interface TextControlProps {
  editor: Editor;
}

/** One value of the text editor. The component is drawn again when that value changes. */
export function useEditorValue<Value extends string | number | boolean | null>(
  editor: Editor,
  read: (editor: Editor) => Value,
): Value {
  const subscribe = useCallback(
    (listener: () => void) => {
      editor.on('transaction', listener);
      return () => void editor.off('transaction', listener);
    },
    [editor],
  );
  return useSyncExternalStore(subscribe, () => read(editor));
}

/** For the press on a button: the words keep the focus. An input method must lose it, to end the word that it composes. */
export function keepFocusOf({ view }: Editor): (event: MouseEvent) => void {
  return (event) => {
    if (!view.composing) event.preventDefault();
  };
}
