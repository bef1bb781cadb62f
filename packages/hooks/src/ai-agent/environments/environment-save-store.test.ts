/*
 * Checks that the end of an older save does not remove a newer one under the same key, and that a
 * rejected save is removed as well.
 */
import { expect, test } from 'vitest';
import { createEnvironmentSaveStore } from './environment-save-store';

test('`running` returns the newest save until it has ended', async () => {
  const saves = createEnvironmentSaveStore();
  let refuse = (_error: Error) => {};
  const first = saves.track('A', Promise.resolve('saved'));
  const second = saves.track('A', new Promise((_, reject) => (refuse = reject)));
  expect(await first).toBe('saved');
  expect(saves.running('A')).toBe(second);
  refuse(new Error('refused'));
  await expect(second).rejects.toThrow('refused');
  expect(saves.running('A')).toBeNull();
});
