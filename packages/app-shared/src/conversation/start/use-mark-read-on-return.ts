import { useEffect } from 'react';

/** Messages that arrive while the page is hidden are marked as read when it is visible again. */
export function useMarkReadOnReturn(ready: boolean, markRead: () => Promise<void>): void {
  useEffect(() => {
    if (!ready) return undefined;
    const onChange = () => {
      if (document.visibilityState === 'visible') void markRead();
    };
    document.addEventListener('visibilitychange', onChange);
    return () => document.removeEventListener('visibilitychange', onChange);
  }, [ready, markRead]);
}
