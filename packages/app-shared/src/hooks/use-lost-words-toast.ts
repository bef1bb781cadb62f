import { useClipboard } from '@velmora/hooks/platform/platform-context';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';

export interface LostWords {
  title: string;
  reason?: string;
  words: string;
  /** The label of the button that copies them. */
  copyLabel: string;
}

/**
 * Tells of words that the site refused after their screen had closed. The toast is the last place that holds them, so
 * it stays until they are copied or it is closed.
 */
export function useLostWordsToast(): (lost: LostWords) => void {
  const toasts = useWorkspaceServices()?.toast;
  const clipboard = useClipboard();

  return function offer(lost) {
    const { title, reason, words, copyLabel } = lost;
    async function copy(): Promise<void> {
      if (!(await clipboard.writeText(words))) offer(lost);
    }
    toasts?.show({
      title,
      description: reason,
      tone: 'warning',
      action: words ? { label: copyLabel, run: () => void copy() } : undefined,
      persistent: true,
    });
  };
}
