import type { LocalMemory } from '@velmora/core/platform/platform-interfaces';
import { rememberText } from '@velmora/core/platform/remember-text';
import { createBrowserLocalMemory } from '@velmora/core/web/platform/browser-local-memory';
import { useCallback, useState } from 'react';

/** A boolean that is stored in the local storage. */
export function usePersistedFlag(
  key: string,
  defaultValue: () => boolean,
): [flag: boolean, save: (next: boolean) => void] {
  const [memory] = useState(() => createBrowserLocalMemory());
  return useMemoryFlag(memory, key, defaultValue);
}

/**
 * A boolean that is stored on the device. `defaultValue` is only used if nothing is stored, and it is never written.
 */
export function useMemoryFlag(
  memory: Pick<LocalMemory, 'read' | 'write'>,
  key: string,
  defaultValue: () => boolean,
): [flag: boolean, save: (next: boolean) => void] {
  const [flag, setFlag] = useState(() => {
    const kept = readKept(memory, key);
    return kept === null ? defaultValue() : kept === '1';
  });
  const save = useCallback(
    (next: boolean) => {
      setFlag(next);
      rememberText(memory, key, next ? '1' : '0');
    },
    [memory, key],
  );
  return [flag, save];
}

function readKept(memory: Pick<LocalMemory, 'read'>, key: string): string | null {
  try {
    return memory.read(key);
  } catch {
    return null;
  }
}
