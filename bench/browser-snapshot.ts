/*
 * Times three ways of describing the same page of 500 cards: the agent's snapshot, Chrome's raw
 * accessibility tree and Playwright's `ariaSnapshot`. The first two use the tab that the agent
 * opened, and the third a plain browser of its own. The figures form a chain: the tree is set
 * against Playwright's time, and the snapshot against the tree.
 */
import { chromium } from 'playwright-core';
import { chromiumPath } from '../scripts/chromium-path.mjs';
import { startBrowserUnderTest } from '../src/main/built-in-browser/testing/browser-under-test';
import { type Figure, mediansOf } from './kit/figure';

/** A card of ten elements. */
const card = (place: number) =>
  `<article><h2>商品 ${place}</h2><p>今天<b>特價</b></p><ul><li><a href="#${place}">看更多</a></li></ul>
   <label>數量 <input value="1"></label><button>加入</button></article>`;
/** Most of the time is Chrome's own, so a few rounds would not show the program's small part in it. */
const ROUNDS = 25;
/**
 * 500 cards of ten elements make the 5,000 that the figure's name states, so the two must change
 * together.
 */
const PAGE = Array.from({ length: 500 }, (_, place) => card(place)).join('');

/** The agent's snapshot of a large page, from the signed request to its answer. */
export default async function browserSnapshot(): Promise<Figure[]> {
  const agentBrowser = await startBrowserUnderTest({ chromium: chromiumPath()! });
  const plainBrowser = await chromium.launch({ executablePath: chromiumPath() });
  try {
    const agent = agentBrowser.newAgent();
    const { tab, url } = await agent.does('open', { url: agentBrowser.serve(PAGE) });
    const send = await agentBrowser.sessionOn(url);
    const page = await plainBrowser.newPage();
    await page.setContent(PAGE);

    const ms = await mediansOf(
      {
        snapshot: timed(() => agent.does('snapshot', { tab })),
        tree: timed(() => send('Accessibility.getFullAXTree')),
        ariaSnapshot: timed(() => page.locator('body').ariaSnapshot()),
      },
      ROUNDS,
    );
    const playwrights: Figure = { name: "Playwright's ariaSnapshot", value: ms.ariaSnapshot, unit: 'ms' };
    const tree: Figure = {
      name: "Chrome's accessibility tree, from which the snapshot is made",
      value: ms.tree,
      unit: 'ms',
      against: playwrights,
    };
    return [
      tree,
      {
        name: 'snapshot of a page of 5,000 elements',
        value: ms.snapshot,
        unit: 'ms',
        against: tree,
        most: 1.2,
      },
    ];
  } finally {
    await plainBrowser.close();
    await agentBrowser.remove();
  }
}

/**
 * Returns a function instead of starting the work, so that `mediansOf` can run it afresh in each
 * round. If `work` rejects, the error passes on and no time is returned.
 */
const timed = (work: () => Promise<unknown>) => async () => {
  const start = performance.now();
  await work();
  return performance.now() - start;
};
