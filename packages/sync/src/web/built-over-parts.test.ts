import { expect, test } from 'vitest';
import { builtOverParts } from './built-over-parts';
import type { PageParts } from './page-parts';

test('a value is built once for its parts, and again for others or after its load failed', async () => {
  const [one, two] = [{}, {}] as PageParts[];
  let built = 0;
  const valueOf = builtOverParts(async () => {
    if (++built === 2) throw new Error('no module');
    return built;
  });
  expect(await Promise.all([valueOf(one!), valueOf(one!)])).toEqual([1, 1]);
  await expect(valueOf(two!)).rejects.toThrow('no module');
  expect([await valueOf(two!), await valueOf(two!)]).toEqual([3, 3]);
});
