import { offerLostWords, type LostWords } from '@velmora/core/workspace/lost-words';
import { useClipboard } from '@velmora/hooks/platform/platform-context';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';

/**
 * Returns a function that shows a toast with lost text, for example text that could not be saved after its screen was
 * closed. That function returns one that removes the toast.
 */
export function useLostWordsToast(): (lost: LostWords) => () => void {
  const toasts = useWorkspaceServices()?.toast;
  const clipboard = useClipboard();
  return (lost) => (toasts ? offerLostWords(toasts, clipboard, lost) : () => {});
}
