/*
 * Checks that `readTab` returns no text from a website that a frame shows only briefly, or from a
 * page whose website is unclear. A fake page answers the few Chrome commands that a read sends,
 * and moves one of its frames away and back in the middle of the first read. The tests pass that
 * page through a context to `readTab` and look at the answer or the error.
 */
import { expect, test } from 'vitest';
import { systemTimers } from '@velmora/core/time/timers';
import { pageText } from '../page-reading/page-text';
import { ChromeRefusal } from '../chrome/cdp-connection';
import type { BrowserTabPage } from '../tab-page/chrome-tab-page';
import { createHeldSecrets } from '../tab-page/held-secrets';
import type { ChromeBrowser } from '../chrome-browser';
import { readTab } from './on-tab';

const SHOP = 'https://shop.test/';
const MAIL = 'https://mail.shop.test/';

/** A page with one frame. While it is read for the first time, `moving` shows another website for a moment. */
function pageWithMovingFrame(moving: 'main' | 'inner') {
  const shown = { main: { url: SHOP, loaderId: '1' }, inner: { url: SHOP, loaderId: '1' } };
  // Gives each new document its own `loaderId`, and also tells whether the frame has moved yet, so
  // that it moves only once.
  let moves = 0;
  const go = (url: string) => (shown[moving] = { url, loaderId: `moved ${++moves}` });
  // Looks in `shown` at the time of the call, so a frame tree requested after the move has the new
  // `loaderId`.
  const frame = (id: 'main' | 'inner') => ({ id, ...shown[id], ...(id === 'inner' && { parentId: 'main' }) });
  const responses: Record<string, (params: Record<string, unknown>) => unknown> = {
    'Page.getFrameTree': () => ({
      frameTree: { frame: frame('main'), childFrames: [{ frame: frame('inner') }] },
    }),
    'Page.createIsolatedWorld': ({ frameId }) => ({ executionContextId: frameId }),
    'Runtime.callFunctionOn': () => ({ result: {} }),
    'Runtime.evaluate'({ contextId, expression }) {
      // Must come before the move below, or a mere question about the origin would use it up.
      if (expression === 'origin') return { result: { value: new URL(SHOP).origin } };
      if (contextId !== moving || moves > 0) return { result: { value: `the shop's ${String(contextId)}` } };
      go(MAIL);
      // Back at the same address, the frame differs only in its `loaderId`, which went from `1` to
      // `moved 2`. Comparing addresses would miss the visit.
      go(SHOP);
      return { result: { value: 'a private letter' } };
    },
  };
  return {
    // The tab's own address never changes, so `hasLeftItsWebsite` cannot notice the move.
    url: () => SHOP,
    title: () => '',
    holdups: { current: () => null, onBegin: () => () => {} },
    driver: {
      mainFrameId: 'main',
      heldSecrets: createHeldSecrets(),
      setFocused: async () => {},
      send: async (method: string, params = {}) => responses[method]!(params),
    },
  } as unknown as BrowserTabPage;
}

const contextOf = (page: BrowserTabPage) => ({
  browser: { pageOf: () => page } as unknown as ChromeBrowser,
  conversationId: '1',
  stop: new AbortController().signal,
  timers: systemTimers,
  platform: 'linux',
  namedWebsite: 'shop.test',
  toldWebsite: null,
  approvedWebsites: new Set<string>(),
  siteHosts: new Set<string>(),
  actsIn() {},
  agentOpened() {},
  pagesOfAct: () => [],
});

// If the main frame moves, the whole page is read again and both texts arrive. If the inner one
// moves, only its text is left out.
test.each([
  ['main', "the shop's main\n\nthe shop's inner"],
  ['inner', "the shop's main"],
] as const)('a website that the %s frame shows only during the read is not read', async (moving, text) => {
  const context = contextOf(pageWithMovingFrame(moving));
  const answer = await readTab(context, 'tab', async (driver) => ({ text: await pageText(driver) }));
  expect(answer).toMatchObject({ outcome: 'done', result: { text } });
});

test('a page is not read if Chrome cannot tell whose it is, since a website can make the list of its frames too long', async () => {
  const page = pageWithMovingFrame('main');
  // Taken before the replacement below, which would otherwise call itself.
  const { send } = page.driver;
  page.driver.send = async <Result>(method: string, params = {}) => {
    if (method === 'Page.getFrameTree') throw new ChromeRefusal('The page has too much content for this.');
    return send<Result>(method, params);
  };
  const reading = readTab(contextOf(page), 'tab', async () => ({ text: 'a private letter' }));
  await expect(reading).rejects.toThrow('too much content');
});

test('a page that has just arrived in an empty tab is not read before the tab tells its website', async () => {
  const page = { ...pageWithMovingFrame('inner'), url: () => 'about:blank' };
  // With no website named or told, `readTab` expects none, which fits the blank tab. The shop is
  // approved, so the refusal has to come from the document's performance entry: the fake answers
  // `the shop's main`, not `about:blank`, so this is no written pop-up.
  const context = { ...contextOf(page), namedWebsite: undefined, approvedWebsites: new Set(['shop.test']) };
  const answer = await readTab(context, 'tab', async () => ({ text: "the shop's" }));
  expect(answer).toMatchObject({ outcome: 'refused', reason: 'site_changed' });
});
