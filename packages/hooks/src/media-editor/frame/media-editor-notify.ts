import type { Toast } from '@velmora/core/workspace/toast';

export type NotifyKind = 'success' | 'info' | 'error' | 'warning';

/** Shows a message to the person. Returns a function that removes the message. */
export type Notify = (words: string, kind: NotifyKind, options?: { stay?: boolean }) => () => void;

/** Without the Toast service of the shell, no message is shown. */
export function notifyThrough(toast: { show(toast: Toast): () => void } | null): Notify {
  return (words, kind, { stay = false } = {}) => toast?.show(toastOf(words, kind, stay)) ?? (() => {});
}

function toastOf(words: string, kind: NotifyKind, stay: boolean): Toast {
  return {
    title: words,
    tone: kind === 'error' || kind === 'warning' ? 'warning' : 'info',
    ...(stay && { persistent: true }),
  };
}
