import { offerLostWords, type LostWords } from '@velmora/core/workspace/lost-words';
import { useClipboard } from '@velmora/hooks/platform/platform-context';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';

/** Tells of words that the site refused after their screen had closed. */
export function useLostWordsToast(): (lost: LostWords) => void {
  const toasts = useWorkspaceServices()?.toast;
  const clipboard = useClipboard();
  return (lost) => {
    if (toasts) offerLostWords(toasts, clipboard, lost);
  };
}
