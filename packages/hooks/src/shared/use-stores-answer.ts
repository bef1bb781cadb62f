import { useState, useSyncExternalStore } from 'react';

export interface Observable {
  subscribe(listener: () => void): () => void;
}

/**
 * One value that is read from several stores, such as whether 儲存 is off. The component is drawn again only when the
 * value differs, so an object must stay the same one while nothing in it changed. The stores are those of the first draw.
 */
export function useStoresAnswer<Answer>(stores: readonly Observable[], answer: () => Answer): Answer {
  const [subscribe] = useState(() => (listener: () => void) => {
    const stops = stores.map((store) => store.subscribe(listener));
    return () => stops.forEach((stop) => stop());
  });
  return useSyncExternalStore(subscribe, answer);
}
