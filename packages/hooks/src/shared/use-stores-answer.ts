import { useState, useSyncExternalStore } from 'react';

export interface Observable {
  subscribe(listener: () => void): () => void;
}

/**
 * One plain value that is read from several stores, such as whether 儲存 is off. The component is drawn again only when
 * the value differs. The stores are those of the first draw.
 */
export function useStoresAnswer<Answer extends string | number | boolean | null>(
  stores: readonly Observable[],
  answer: () => Answer,
): Answer {
  const [subscribe] = useState(() => (listener: () => void) => {
    const stops = stores.map((store) => store.subscribe(listener));
    return () => stops.forEach((stop) => stop());
  });
  return useSyncExternalStore(subscribe, answer);
}
