/*
 * Checks the remembered skip with a map as the device's memory, then with a memory that throws on
 * every access.
 */
import { expect, test } from 'vitest';
import { hasSkippedChooseAProject, rememberChooseAProjectSkip } from './choose-a-project-skip';

test('that a person has skipped choosing a project is remembered only for that person, and not at all if the device cannot store it', () => {
  const kept = new Map<string, string>();
  const memory = {
    read: (key: string) => kept.get(key) ?? null,
    write: (key: string, value: string) => void kept.set(key, value),
  };
  rememberChooseAProjectSkip(memory, 'lin');
  expect([hasSkippedChooseAProject(memory, 'lin'), hasSkippedChooseAProject(memory, 'wu')]).toEqual([
    true,
    false,
  ]);

  // Never returns, so it fits as both read and write. Writing must not throw, and a failed read
  // counts as not skipped.
  const blocked = () => {
    throw new Error('blocked');
  };
  rememberChooseAProjectSkip({ write: blocked }, 'lin');
  expect(hasSkippedChooseAProject({ read: blocked }, 'lin')).toBe(false);
});
