import type { ActResult } from '@velmora/core/browser-request/browser-request-results';
import { websiteOf, hidesItsWebsite } from '@velmora/core/browser-request/website-of';
import type { RequestAnswer } from '@velmora/core/platform/signed-request';
import { isWebAddress } from '@velmora/core/text/is-web-address';
import { isReturnAddress } from '../../sign-in/sign-in-receiver';
import { done, failedWith, refused } from '../../signed-requests/request-answers';
import type { ActAnswer, ActingPage } from '../page-acting/acting-page';
import { nullIfRefused } from '../chrome/cdp-connection';
import { ACT_WORLD, evaluateIn } from '../tab-page/page-elements';
import { pageMask } from '../page-reading/mask-secrets';
import { framesOf, originOf, type PageFrame, readListed, websiteOfFrame } from '../tab-page/page-frames';
import type { BrowserTabPage } from '../tab-page/chrome-tab-page';
import type { PageDriver } from '../tab-page/page-driver';
import { TAB_CLOSED } from '../tab-page/page-holdups';
import { requestDriver } from '../tab-page/request-driver';
import { pause } from '../tab-page/wait-for';
import type { KindContext } from './browser-kind';

/** The pause after every act, in which the page can respond to it. */
export const SETTLE_MS = 300;
/** The longest wait for a load that an act started. */
const MOST_LOAD_MS = 10_000;
/** How many times a page is read if it loads another document during the read. */
const MOST_TRIES = 3;

export const NO_TAB = refused('no_tab');
export const WEBSITE_CHANGED = refused('site_changed');

const INPUT_DROPPED =
  'The page went to another document just then, or put a frame of another website in the way. What reached that one was dropped.';

const OWN_SITE =
  "This is Velmora's own website, where the person approves your work. You can read and scroll here, but not click, type or press keys. Ask the person to do it.";

/**
 * The answer for an act on one of Chrome's own pages. It may warn that somebody on the network has replaced the
 * website, and a few keys dismiss it.
 */
const CHROMES_OWN_PAGE =
  'Chrome shows a page of its own in place of the website, such as a warning. Only the person can decide to go on from there.';

const CLOSED_DURING_ACT =
  'The tab was closed during the act. Many pages close themselves once they are done, so the act may have been carried out.';

export const addressAndTitleOf = (page: BrowserTabPage) => ({ url: page.url(), title: page.title() });

/**
 * Whether this is an empty page that was opened by a website which the person may not have approved. It still belongs
 * to that website: its buttons can do there whatever the website's own can. The page to which a sign-in to Velmora
 * returns counts too. Its address contains the code of the sign-in, and if nothing is found there, Chrome and many
 * servers show the whole address.
 */
async function isOfUnapprovedWebsite(
  driver: PageDriver,
  { id, url, unreachableUrl = url }: PageFrame,
  approvedWebsites: Pick<KindContext['approvedWebsites'], 'has'>,
): Promise<boolean> {
  if (isReturnAddress(unreachableUrl)) return true;
  if (websiteOf(url) !== null) return false;
  if (hidesItsWebsite(url)) return true;
  const opener = websiteOf(await originOf(driver, id));
  return opener !== null && !approvedWebsites.has(opener);
}

/**
 * Whether an approved website has written this document into its own empty pop-up, as many do with a receipt. Chrome
 * then gives the document the address of that website, but still lists the tab as empty. Only the document's
 * performance entry still has the address with which it was loaded.
 */
async function isWrittenPopUp(
  driver: PageDriver,
  frame: PageFrame,
  tabWebsite: string | null,
  approvedWebsites: Pick<KindContext['approvedWebsites'], 'has'>,
): Promise<boolean> {
  if (tabWebsite !== null || !approvedWebsites.has(websiteOfFrame(frame) ?? '')) return false;
  const loaded = "performance.getEntriesByType('navigation')[0]?.name";
  return (await evaluateIn(driver, frame.id, ACT_WORLD, loaded)) === 'about:blank';
}

const LEAVE_FIELD = `(() => {
  let field = document.activeElement;
  while (field?.shadowRoot?.activeElement) field = field.shadowRoot.activeElement;
  if (!field?.matches('input, textarea, iframe, [contenteditable]')) return false;
  field.blur();
  return true;
})()`;
/** A page may hang, or ask the person something. */
const MOST_LEAVE_MS = 1_000;

/**
 * Leaves the field in which the agent has typed, as a person does on the way to the address bar. Many pages only save its
 * text then.
 */
export async function leaveField(page: BrowserTabPage, { stop, timers }: KindContext): Promise<void> {
  const { driver } = page;
  const left = evaluateIn(driver, driver.mainFrameId, ACT_WORLD, LEAVE_FIELD).catch(nullIfRefused);
  const wait = (ms: number) => pause({ ms, stop, timers });
  await Promise.race([
    left.then((hasLeft) => (hasLeft === true ? wait(SETTLE_MS) : null)),
    wait(MOST_LEAVE_MS),
  ]);
}

/** Carries out an act, waits until the page has settled and returns the tab's state. */
export async function actOnTab(
  {
    browser,
    conversationId,
    stop,
    timers,
    pagesOfAct,
    namedWebsite,
    approvedWebsites,
    siteHosts,
  }: KindContext,
  tabId: string,
  act: (page: ActingPage) => Promise<ActAnswer>,
  { onlyReads = false } = {},
): Promise<RequestAnswer> {
  const page = browser.pageOf(conversationId, tabId);
  if (!page) return NO_TAB;
  const urlBefore = page.url();
  const website = namedWebsite ?? null;
  // A page can send its own empty pop-up to a website that the person has not approved.
  if (websiteOf(urlBefore) !== website) return WEBSITE_CHANGED;
  // A host name with a dot at its end leads to the same website, where the person could be asked to sign in once more.
  const isOwn = (name: string) => siteHosts.has(name.replace(/\.(?=:\d+$|$)/, ''));
  if (website !== null && isOwn(website) && !onlyReads) return failedWith(OWN_SITE);
  if (website !== null) approvedWebsites.add(website);
  const openers = { has: (opener: string) => !isOwn(opener) && approvedWebsites.has(opener) };

  const driver = requestDriver(page, stop);
  // Reads what the person has typed since the last read. The page may repeat it in a dialog, or in the next page's
  // address.
  const secretsRead = pageMask(driver).catch(() => {});
  const endWatch = page.watchWindows();
  let waitingWindow: string | null = null;
  try {
    const acted = await page.inputGate.during(driver, async (frame, here) => {
      await secretsRead;
      const isOfWebsite = websiteOf(frame.unreachableUrl ?? frame.url) === website;
      if (!isOfWebsite && !(await isWrittenPopUp(here, frame, website, openers))) return null;
      if (frame.unreachableUrl !== undefined && !onlyReads) throw new Error(CHROMES_OWN_PAGE);
      if (await isOfUnapprovedWebsite(here, frame, openers)) return null;
      return act({
        driver: here,
        showCursor: (place, pulse) => browser.cursor.show(page.driver, place, pulse),
        downloadExpected: page.downloadExpected,
        followSearches: (text) => page.followSearches(text, { stop, timers }),
      });
    });
    if (!acted) return WEBSITE_CHANGED;
    if (!acted.ok) return refused(acted.reason);

    await pause({ ms: SETTLE_MS, stop, timers });
    // Includes a tab that the act opened. Otherwise, a download that begins there after the response would count as
    // the person's.
    await Promise.all(
      pagesOfAct().map((loading) => loading.untilSettled({ ms: MOST_LOAD_MS, stop, timers })),
    );
    if (await page.inputGate.droppedInput()) throw new Error(INPUT_DROPPED);
    await acted.confirm?.();
    const copied = await page.inputGate.copied();
    if (copied) {
      const mask = await pageMask(driver);
      const isSecret = Object.values(copied).some((text) => mask(text) !== text);
      if (!isSecret) browser.clipboardOf(conversationId).write(copied);
    }
    // Must come last: on a busy computer, a sign-in window that the act caused may only have appeared by now.
    await page.holdups.signInChecked();
    const holdup = page.holdups.current();
    if (holdup !== null) throw new Error(holdup);
  } catch (error) {
    // The page may have closed itself because of the act.
    await page.holdups.closeNoticed();
    if (page.holdups.current() === TAB_CLOSED) throw new Error(CLOSED_DURING_ACT, { cause: error });
    throw error;
  } finally {
    waitingWindow = await endWatch();
  }
  if (waitingWindow !== null) throw new Error(waitingWindow);
  return done({ ...addressAndTitleOf(page), navigated: page.url() !== urlBefore } satisfies ActResult);
}

/** `read` returns the result's own fields, or null if the reference it was given is stale. */
export async function readTab(
  { browser, conversationId, stop, toldWebsite, namedWebsite, approvedWebsites }: KindContext,
  tabId: string,
  read: (driver: PageDriver) => Promise<object | null>,
): Promise<RequestAnswer> {
  const page = browser.pageOf(conversationId, tabId);
  if (!page) return NO_TAB;
  const website = namedWebsite ?? toldWebsite;
  const hasLeftItsWebsite = () => websiteOf(page.url()) !== website;
  if (hasLeftItsWebsite()) return WEBSITE_CHANGED;
  if (website) approvedWebsites.add(website);
  const driver = requestDriver(page, stop);
  for (let tries = 0; tries < MOST_TRIES; tries++) {
    // While a page waits for its next document, Chrome holds commands back, and then runs them in that document. It may
    // belong to a website that the person has not approved, and its opener can bring the tab back before the read ends.
    const { main } = await framesOf(driver);
    const isOfWebsite = !isWebAddress(main.url) || websiteOfFrame(main) === website;
    if (!isOfWebsite && !(await isWrittenPopUp(driver, main, website ?? null, approvedWebsites)))
      return WEBSITE_CHANGED;
    if (await isOfUnapprovedWebsite(driver, main, approvedWebsites)) return WEBSITE_CHANGED;
    const found = await readListed(driver, main, async () => ({ fields: await read(driver) }));
    if (hasLeftItsWebsite()) return WEBSITE_CHANGED;
    if (found)
      return found.fields ? done({ ...addressAndTitleOf(page), ...found.fields }) : refused('stale_ref');
  }
  throw new Error('The page keeps going to another document.');
}
