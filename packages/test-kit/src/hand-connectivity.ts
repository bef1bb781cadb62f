import { createListeners } from '@velmora/core/async/listeners';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';

/** A connectivity that goes online and offline when the test calls `set`. */
export function createHandConnectivity(online = true): Connectivity & { set(online: boolean): void } {
  const listeners = createListeners<[online: boolean]>();
  return {
    isOnline: () => online,
    subscribe: listeners.on,
    set(next) {
      online = next;
      listeners.tell(next);
    },
  };
}
