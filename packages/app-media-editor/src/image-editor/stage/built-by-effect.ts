import { createListeners } from '@velmora/core/async/listeners';
import { useEffect, useState, useSyncExternalStore } from 'react';

/** Stores an object that an effect creates, so that components can read it with `useSyncExternalStore`. */
export interface BuiltByEffect<Thing> {
  read(): Thing | null;
  write(next: Thing | null): void;
  subscribe(listener: () => void): () => void;
}

function createBuiltByEffect<Thing>(): BuiltByEffect<Thing> {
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
 * Returns what `build` creates after the component is mounted. It is released when the component is unmounted or
 * `build` changes. Null before that, and if `build` creates nothing.
 */
export function useBuiltByEffect<Thing>(build: () => { thing: Thing; release(): void } | null): Thing | null {
  const [built] = useState(() => createBuiltByEffect<Thing>());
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
