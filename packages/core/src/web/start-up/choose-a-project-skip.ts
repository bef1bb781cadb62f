import type { LocalMemory } from '../../platform/platform-interfaces';

const skipKeyOf = (personId: string) => `choose-a-project-skipped:${personId}`;

/** Whether this person chose 「先用私人空間」 on this device. It is the person's, so a sign-out keeps it. */
export function hasSkippedChooseAProject(memory: Pick<LocalMemory, 'read'>, personId: string): boolean {
  try {
    return memory.read(skipKeyOf(personId)) === '1';
  } catch {
    return false;
  }
}

/** A device that keeps nothing offers the choice once more at the next start. */
export function rememberChooseAProjectSkip(memory: Pick<LocalMemory, 'write'>, personId: string): void {
  try {
    memory.write(skipKeyOf(personId), '1');
  } catch {
    // Nothing is remembered.
  }
}
