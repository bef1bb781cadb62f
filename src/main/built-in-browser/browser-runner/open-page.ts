/*
 * Carries out one open request in a tab of the conversation. An address that is not for the web is
 * refused before a tab is made, so such a request leaves no empty tab behind. The tab is then
 * loaded, reloaded or moved through its history, and the answer gives its address and title, or
 * the holdup that keeps the page from being used.
 */
import type { BrowserRequestInput } from '@velmora/core/browser-request/browser-request-kinds';
import { websiteOf } from '@velmora/core/browser-request/website-of';
import type { RequestAnswer } from '@velmora/core/platform/signed-request';
import { done, failedWith, refused } from '../../signed-requests/request-answers';
import { addressOf } from '../address-of';
import type { BrowserTabPage } from '../tab-page/chrome-tab-page';
import { TAB_CLOSED } from '../tab-page/page-holdups';
import type { KindContext } from './browser-kind';
import { NO_TAB, addressAndTitleOf, leaveField } from './on-tab';

/** A load that takes longer is not an error. The answer then describes the page as it is at that time. */
export const LOAD_WAIT_MS = 20_000;

/** Opens an address, or goes back, forward or reloads. */
export async function openPage(
  input: BrowserRequestInput<'open'>,
  context: KindContext,
): Promise<RequestAnswer> {
  const { browser, conversationId, stop, timers } = context;
  const address = input.url === undefined ? undefined : addressOf(input.url);
  if (address === null) return refused('not_web');

  let { tab } = input;
  if (tab === undefined) {
    const opened = await browser.newTab(conversationId);
    if (!opened.ok) return refused(opened.reason);
    tab = opened.tabId;
    context.actsIn(tab);
  }
  const page = browser.pageOf(conversationId, tab);
  if (!page) return NO_TAB;
  // A tab made just above is skipped, as nothing has been typed there yet.
  if (input.tab !== undefined) await leaveField(page, context);

  const website = address === undefined ? null : websiteOf(address);
  if (website !== null) context.approvedWebsites.add(website);
  const limits = { ms: LOAD_WAIT_MS, stop, timers };
  if (address !== undefined) await page.untilLoaded(() => page.open(address), limits);
  else if (input.go === 'reload') await page.untilLoaded(page.reload, limits);
  else {
    // Without an address, whatever is neither reload nor back goes forward.
    const isBack = input.go === 'back';
    const destination = await page.historyAddress(isBack ? -1 : 1);
    // With no entry in that direction nothing is loaded, and the answer describes the page as it
    // stands.
    if (destination !== null) {
      const refusal = leavesTheWebsite(page, destination);
      if (refusal) return refusal;
      await page.untilLoaded(isBack ? page.back : page.forward, limits);
    }
  }

  // The waits above can take seconds. Comparing the page object also notices a tab that has since
  // got another page.
  if (browser.pageOf(conversationId, tab) !== page) return failedWith(TAB_CLOSED);
  await browser.cursor.restOn(page.driver);
  context.agentOpened(tab);
  const holdup = page.holdups.current();
  return holdup === null ? done({ tab, ...addressAndTitleOf(page) }) : failedWith(holdup);
}

/** The agent must open another website by its address instead, so that the site can ask the person first. */
function leavesTheWebsite(page: BrowserTabPage, url: string): RequestAnswer | null {
  const website = websiteOf(url);
  return website === null || website === websiteOf(page.url())
    ? null
    : refused('other_site', { site: website, url });
}
