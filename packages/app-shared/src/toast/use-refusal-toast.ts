import { offerLostWords } from '@velmora/core/workspace/lost-words';
import { useClipboard } from '@velmora/hooks/platform/platform-context';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { useCallback } from 'react';

/**
 * Returns a function that shows an error in a toast. For null it shows nothing, so that an outcome can be passed as it
 * is. Text that was typed can be copied from the toast.
 */
export function useRefusalToast(): (words: string | null, typed?: string) => void {
  const toast = useWorkspaceServices()?.toast;
  const clipboard = useClipboard();
  return useCallback(
    (words, typed) => {
      if (!words || !toast) return;
      if (typed) offerLostWords(toast, clipboard, { title: words, words: typed, copyLabel: '複製內容' });
      else toast.show({ title: words, tone: 'warning' });
    },
    [toast, clipboard],
  );
}
