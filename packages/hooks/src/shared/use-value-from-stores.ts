import { useState, useSyncExternalStore } from 'react';

export interface Observable {
  subscribe(listener: () => void): () => void;
}

/**
 * A value that is computed from several stores, such as whether 儲存 is disabled. The component is drawn again only when
 * the value differs, so `answer` must return the same object if nothing in it has changed. Later changes of `stores`
 * are ignored.
 */
export function useValueFromStores<Answer>(stores: readonly Observable[], answer: () => Answer): Answer {
  const [subscribe] = useState(() => (listener: () => void) => {
    const stops = stores.map((store) => store.subscribe(listener));
    return () => stops.forEach((stop) => stop());
  });
  return useSyncExternalStore(subscribe, answer);
}
