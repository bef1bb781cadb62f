import { offerLostWords, type LostWords } from '@velmora/core/workspace/lost-words';
import { useClipboard } from '@velmora/hooks/platform/platform-context';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';

/**
 * Tells of words that have gone, such as those that the site refused after their screen had closed. The returned
 * function takes the toast away.
 */
export function useLostWordsToast(): (lost: LostWords) => () => void {
  const toasts = useWorkspaceServices()?.toast;
  const clipboard = useClipboard();
  return (lost) => (toasts ? offerLostWords(toasts, clipboard, lost) : () => {});
}
