import type { Clipboard } from '../platform/platform-interfaces';
import type { Toast } from './toast';

export interface LostWords {
  title: string;
  reason?: string;
  words: string;
  /** The label of the button that copies the text. */
  copyLabel: string;
}

/**
 * Shows a toast with typed text that could not be saved, so that the person can copy it. It stays until the text is
 * copied or the toast is closed. Returns the result of `show`.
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
    holdsWords: words !== '',
  });
}
