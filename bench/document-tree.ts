/*
 * Times two acts in the document app, coming back to it and opening another page, in a tree of 50
 * pages and in one of 5,000. Each tree has a site and a running program of its own, which serve
 * both comparisons and are closed even if a measurement fails. The large tree's figure is set
 * against the small one's, with a limit of twice its time.
 */
import { treeSectionFoldKey } from '@velmora/core/document/tree/sidebar-sections';
import { setTimeout as pause } from 'node:timers/promises';
import { startPracticeSite } from '../practice-site/src/practice-site';
import { mediansOf, type Figure } from './kit/figure';
import { timeUntil } from './kit/marks';
import { openProgram } from './kit/open-program';

const ROWS = '[data-test=page-tree-row]';
const CHILDREN_OF_A_PAGE = 10;
/** A pause for the work that follows a measurement, which would slow the next one. */
const SETTLE_MS = 700;

/** The document app in the built program, with every row of its tree unfolded. */
export default async function benchDocumentTree(): Promise<Figure[]> {
  const [small, large] = [await openTree(50), await openTree(5000)];
  async function compare(name: string, act: 'openApp' | 'openOtherPage'): Promise<Figure[]> {
    const ms = await mediansOf({ small: small[act], large: large[act] }, 7);
    const against: Figure = { name: `${name}, 50 pages`, value: ms.small, unit: 'ms' };
    return [against, { name: `${name}, 5,000 pages`, value: ms.large, unit: 'ms', against, most: 2 }];
  }
  try {
    return [
      ...(await compare('opening the app', 'openApp')),
      ...(await compare('another page', 'openOtherPage')),
    ];
  } finally {
    await Promise.all([small.close(), large.close()]);
  }
}

async function openTree(count: number) {
  const site = await startPracticeSite({ seeds: [] });
  const ids: string[] = [];
  for (let index = 0; index < count; index++) {
    // The first ten pages read a negative index, get undefined and so have no parent. Later ones
    // go ten to a parent: page 25 goes under ids[1]. A parent is made before its children, so its
    // id is already in the list.
    const parentId = ids[Math.floor(index / CHILDREN_OF_A_PAGE) - 1];
    // Pages 0 to 19 have a body, which covers the two that openOtherPage waits for, 0 and 10.
    const body = index < 2 * CHILDREN_OF_A_PAGE ? [wordsOf(index)] : undefined;
    ids.push(site.services.pages.make({ personId: 'lin', title: `第 ${index} 頁`, parentId, body }));
  }
  const program = await openProgram({ site });
  const { page } = program;
  const goTo = (name: string) => page.getByRole('link', { name, exact: true }).click();
  await page.evaluate((key) => localStorage.setItem(key, '0'), treeSectionFoldKey('lin', 'private'));
  await goTo('文檔');
  await page.waitForSelector(ROWS, { timeout: 120_000 });
  let turn = 0;

  return {
    openApp: async () => {
      // Leaves the document app first, so that the measured click has to open it again.
      await goTo('對話');
      await pause(SETTLE_MS);
      return timeUntil(page, { selector: ROWS }, () => goTo('文檔'));
    },

    // The first page and its first child are the two top rows of either tree.
    openOtherPage: async () => {
      // Gives 0, 10, 0, 10 and so on, so that each call opens another page than the call before.
      const index = (turn++ % 2) * CHILDREN_OF_A_PAGE;
      await pause(SETTLE_MS);
      return timeUntil(page, { selector: '.ProseMirror', text: wordsOf(index) }, () =>
        page.locator(`${ROWS}[data-page-id="${ids[index]}"]`).click(),
      );
    },

    async close() {
      await program.close();
      await site.close();
    },
  };
}

const wordsOf = (index: number) => `這是第 ${index} 頁的內容。`;
