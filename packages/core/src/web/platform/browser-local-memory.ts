import type { LocalMemory } from '../../platform/platform-interfaces';

type TextStorage = Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>;

/** Without a window, for example in a worker, there is no storage, and nothing is remembered. */
export function createBrowserLocalMemory(storage: TextStorage | null = pageStorage()): LocalMemory {
  return {
    read: (key) => storage?.getItem(key) ?? null,
    write: (key, value) => storage?.setItem(key, value),
    keys: () => Object.keys(storage ?? {}),
    forget: (key) => storage?.removeItem(key),
  };
}

function pageStorage(): TextStorage | null {
  return typeof window === 'undefined' ? null : window.localStorage;
}
