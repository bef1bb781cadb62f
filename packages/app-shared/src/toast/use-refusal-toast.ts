import { offerLostWords } from '@velmora/core/workspace/lost-words';
import { useClipboard } from '@velmora/hooks/platform/platform-context';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { useCallback } from 'react';

/**
 * Shows a refusal that has no place on the screen. Null shows nothing, so an outcome can be handed on as it is. Text that
 * was typed and refused can be copied from there.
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
