import type { LocalMemory } from './platform-interfaces';

/**
 * Stores a choice that the screen already shows. If the device's storage is full or blocked, the choice is only kept
 * until the page is closed.
 */
export function rememberText(memory: Pick<LocalMemory, 'write'>, key: string, text: string): void {
  try {
    memory.write(key, text);
  } catch {
    // The person can go on working.
  }
}
