import { useEffect } from 'react';

/** Messages that came while the page was hidden are read once it shows again. */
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
