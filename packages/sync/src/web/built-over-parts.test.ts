/*
 * Checks that a built value is reused for the same parts object and that a rejected build is
 * forgotten.
 */
import { expect, test } from 'vitest';
import { builtOverParts } from './built-over-parts';
import type { PageParts } from './page-parts';

test('a value is created once for the same parts, and again for other parts or after its load has failed', async () => {
  const [one, two] = [{}, {}] as PageParts[];
  let built = 0;
  const valueOf = builtOverParts(async () => {
    // The count rises before the throw, so the failed build uses up 2 and the retry gives 3.
    if (++built === 2) throw new Error('no module');
    return built;
  });
  expect(await Promise.all([valueOf(one!), valueOf(one!)])).toEqual([1, 1]);
  await expect(valueOf(two!)).rejects.toThrow('no module');
  expect([await valueOf(two!), await valueOf(two!)]).toEqual([3, 3]);
});
