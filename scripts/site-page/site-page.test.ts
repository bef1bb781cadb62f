import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { SITE_PAGE, withLists } from './site-page';

test('docs/site.md lists what the program declares. If this fails, run: node scripts/site-page.mjs', async () => {
  const page = readFileSync(SITE_PAGE, 'utf8');
  expect(page).toBe(await withLists(page));
});
