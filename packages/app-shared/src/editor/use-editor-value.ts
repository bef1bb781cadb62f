import type { Editor } from '@tiptap/core';
import { useCallback, useSyncExternalStore } from 'react';

/** One value of the editor. The component renders again only when that value changes. */
export function useEditorValue<Value extends boolean | number | string | null>(
  editor: Editor,
  read: () => Value,
): Value {
  // Tiptap also reports the focus and its loss as transactions.
  const subscribe = useCallback(
    (listener: () => void) => {
      editor.on('transaction', listener);
      return () => void editor.off('transaction', listener);
    },
    [editor],
  );
  return useSyncExternalStore(subscribe, read);
}
