import type { LocalMemory } from '@velmora/core/platform/platform-interfaces';
import { useCallback, useState } from 'react';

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
      try {
        memory.write(key, next ? '1' : '0');
      } catch {
        // If the storage is full or blocked, the value is not stored.
      }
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
