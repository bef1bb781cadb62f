import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { CHOSEN_NAMES, SITE_PAGE, withLists } from './site-page';

const WHAT_TO_DO = `After a change of a request, run: node scripts/site-page.mjs
If you have made up names that no site had before, first write them into ${CHOSEN_NAMES}.`;

test('docs/site.md lists what the program declares', async () => {
  const page = readFileSync(SITE_PAGE, 'utf8');
  expect(await withLists(page), WHAT_TO_DO).toBe(page);
});
