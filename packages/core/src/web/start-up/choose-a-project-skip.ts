import type { LocalMemory } from '../../platform/platform-interfaces';
import { rememberText } from '../../platform/remember-text';

const skipKeyOf = (personId: string) => `choose-a-project-skipped:${personId}`;

/** Whether this person has chosen 「先用私人空間」 on this device. The choice is kept after signing out. */
export function hasSkippedChooseAProject(memory: Pick<LocalMemory, 'read'>, personId: string): boolean {
  try {
    return memory.read(skipKeyOf(personId)) === '1';
  } catch {
    return false;
  }
}

/** If the device cannot store it, the person is asked again at the next start. */
export function rememberChooseAProjectSkip(memory: Pick<LocalMemory, 'write'>, personId: string): void {
  rememberText(memory, skipKeyOf(personId), '1');
}
