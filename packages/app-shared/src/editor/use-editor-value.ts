import type { Editor } from '@tiptap/core';
import { useCallback, useSyncExternalStore } from 'react';

/** Returns one value of the editor. The component is rendered again only when that value changes. */
export function useEditorValue<Value extends boolean | number | string | null>(
  editor: Editor,
  read: () => Value,
): Value {
  // Tiptap also reports a change of the focus as a transaction.
  const subscribe = useCallback(
    (listener: () => void) => {
      editor.on('transaction', listener);
      return () => void editor.off('transaction', listener);
    },
    [editor],
  );
  return useSyncExternalStore(subscribe, read);
}
