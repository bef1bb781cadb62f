import { useMemo, useSyncExternalStore } from 'react';

/** Whether a media query such as "(max-width: 768px)" matches. The component is only drawn again when that changes. */
export function useMediaQuery(query: string): boolean {
  const { subscribe, matches } = useMemo(() => followQuery(query), [query]);
  return useSyncExternalStore(subscribe, matches, () => false);
}

function followQuery(query: string): { subscribe(changed: () => void): () => void; matches(): boolean } {
  const list = globalThis.matchMedia?.(query);
  if (!list) return { subscribe: () => () => {}, matches: () => false };
  return {
    subscribe(changed) {
      list.addEventListener('change', changed);
      return () => list.removeEventListener('change', changed);
    },
    matches: () => list.matches,
  };
}
