import type { Toast } from '@velmora/core/workspace/toast';

export type NotifyKind = 'success' | 'info' | 'error' | 'warning';

/** The one way by which the media editor tells the person something. Returns what takes the message away. */
export type Notify = (words: string, kind: NotifyKind, options?: { stay?: boolean }) => () => void;

/** Without a Toast service, as outside the shell, every message is silent. */
export function notifyThrough(toast: { show(toast: Toast): () => void } | null): Notify {
  return (words, kind, { stay = false } = {}) => toast?.show(toastOf(words, kind, stay)) ?? (() => {});
}

export function toastOf(words: string, kind: NotifyKind, stay: boolean): Toast {
  return {
    title: words,
    tone: kind === 'error' || kind === 'warning' ? 'warning' : 'info',
    ...(stay && { persistent: true }),
  };
}
