export interface Listeners<Told extends unknown[] = []> {
  /** Returns the function that unsubscribes the listener. */
  on(listener: (...told: Told) => void): () => void;
  /** Calls the listeners in the order they subscribed. */
  tell(...told: Told): void;
  hasListeners(): boolean;
}

export function createListeners<Told extends unknown[] = []>(): Listeners<Told> {
  // The array is replaced, never changed in place, because a listener may unsubscribe while `tell` goes through it.
  let listeners: ((...told: Told) => void)[] = [];
  return {
    on(listener) {
      const own = (...told: Told) => listener(...told);
      listeners = [...listeners, own];
      return () => {
        listeners = listeners.filter((entry) => entry !== own);
      };
    },
    tell(...told) {
      for (const listener of listeners) listener(...told);
    },
    hasListeners: () => listeners.length > 0,
  };
}
