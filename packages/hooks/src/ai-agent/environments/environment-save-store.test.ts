import { expect, test } from 'vitest';
import { createEnvironmentSaveStore } from './environment-save-store';

test('`underWay` returns the newest save until it has ended', async () => {
  const saves = createEnvironmentSaveStore();
  let refuse = (_error: Error) => {};
  const first = saves.hold('A', Promise.resolve('saved'));
  const second = saves.hold('A', new Promise((_, reject) => (refuse = reject)));
  expect(await first).toBe('saved');
  expect(saves.underWay('A')).toBe(second);
  refuse(new Error('refused'));
  await expect(second).rejects.toThrow('refused');
  expect(saves.underWay('A')).toBeNull();
});
