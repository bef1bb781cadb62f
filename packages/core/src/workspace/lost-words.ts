import type { Clipboard } from '../platform/platform-interfaces';
import type { Toast } from './toast';

export interface LostWords {
  title: string;
  reason?: string;
  words: string;
  /** The label of the button that copies them. */
  copyLabel: string;
}

/**
 * Offers words that have no other place left. The toast stays until they are copied or it is closed. Returns what
 * `show` does.
 */
export function offerLostWords<Shown>(
  toasts: { show(toast: Toast): Shown },
  clipboard: Pick<Clipboard, 'writeText'>,
  lost: LostWords,
): Shown {
  const { title, reason, words, copyLabel } = lost;
  async function copy(): Promise<void> {
    if (!(await clipboard.writeText(words))) offerLostWords(toasts, clipboard, lost);
  }
  return toasts.show({
    title,
    description: reason,
    tone: 'warning',
    action: words ? { label: copyLabel, run: () => void copy() } : undefined,
    persistent: true,
  });
}
