import type { Editor } from '@tiptap/core';
import { type MouseEvent, useCallback, useSyncExternalStore } from 'react';

/** The props of the toolbar's controls. */
export interface TextControlProps {
  editor: Editor;
}

/** Returns one value of the text editor. The component is rendered again when that value changes. */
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

/**
 * Returns the `onMouseDown` of a toolbar button, which keeps the focus in the text. During a composition, the text
 * loses the focus, because that ends the composition.
 */
export function keepFocusOf({ view }: Editor): (event: MouseEvent) => void {
  return (event) => {
    if (!view.composing) event.preventDefault();
  };
}
