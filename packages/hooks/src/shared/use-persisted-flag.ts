import { createBrowserLocalMemory } from '@velmora/core/web/platform/browser-local-memory';
import { useState } from 'react';
import { useMemoryFlag } from './use-memory-flag';

/** A boolean that is stored in the local storage. */
export function usePersistedFlag(
  key: string,
  defaultValue: () => boolean,
): [flag: boolean, save: (next: boolean) => void] {
  const [memory] = useState(() => createBrowserLocalMemory());
  return useMemoryFlag(memory, key, defaultValue);
}
