import { createListeners } from '@velmora/core/listeners';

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
