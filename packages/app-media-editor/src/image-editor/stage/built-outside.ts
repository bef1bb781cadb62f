import { createListeners } from '@velmora/core/async/listeners';
import { useEffect, useState, useSyncExternalStore } from 'react';

/** Holds one thing that an effect builds, for components that follow it with `useSyncExternalStore`. */
export interface BuiltOutside<Thing> {
  read(): Thing | null;
  write(next: Thing | null): void;
  subscribe(listener: () => void): () => void;
}

export function createBuiltOutside<Thing>(): BuiltOutside<Thing> {
  const listeners = createListeners();
  let held: Thing | null = null;
  return {
    read: () => held,
    write(next) {
      held = next;
      listeners.tell();
    },
    subscribe: listeners.on,
  };
}

/**
 * What `build` makes once the component is on the page, until it goes. Null before, and where `build` makes nothing.
 * A new `build` makes it anew.
 */
export function useBuiltOutside<Thing>(build: () => { thing: Thing; release(): void } | null): Thing | null {
  const [built] = useState(() => createBuiltOutside<Thing>());
  useEffect(() => {
    const made = build();
    if (!made) return;
    built.write(made.thing);
    return () => {
      built.write(null);
      made.release();
    };
  }, [build, built]);
  return useSyncExternalStore(built.subscribe, built.read);
}
