/*
 * Runs checked Browser Requests on the tabs of their conversation and turns the outcome into the
 * answer for the site. The check stamps a request with the number of answers given so far; `run`
 * passes it to `carryOut`, which picks the kind and gives it a context, and then adds the tabs and
 * masks the whole. The stamp is compared with `toldWebsites` to decide whether the site could know
 * a tab's website when it asked. Approved websites and focus timers are kept by conversation for
 * as long as the runner lives.
 */
import { websiteOf } from '@velmora/core/browser-request/website-of';
import { isRecord } from '@velmora/core/value/is-record';
import type { RequestAnswer } from '@velmora/core/platform/signed-request';
import { textOrNull } from '@velmora/core/text/text-or-null';
import type { Timers } from '@velmora/core/time/timers';
import type { SignedPayload } from '../../signed-requests/check-signed-request';
import { CANCELLED, failed, failedWith, refused } from '../../signed-requests/request-answers';
import {
  createSignedRequestRunner,
  type RequestCheck,
  type SignedRequestRunner,
} from '../../signed-requests/signed-request-runner';
import type { AgentDownloads } from '../agent-downloads/agent-downloads';
import type { BrowserTabPage } from '../tab-page/chrome-tab-page';
import type { ChromeBrowser } from '../chrome-browser';
import { BadBrowserArguments, type BrowserKind, type KindContext } from './browser-kind';
import { maskAnswer, withDialogWords, withoutUnapproved } from './mask-answer';
import { WEBSITE_CHANGED } from './on-tab';

export interface BrowserRunnerParts {
  readonly browser: ChromeBrowser;
  readonly kinds: ReadonlyMap<string, BrowserKind>;
  readonly check: RequestCheck<SignedPayload>;
  readonly downloads: AgentDownloads;
  onAgentOpened(conversationId: string, tabId: string): void;
  readonly siteHosts: ReadonlySet<string>;
  readonly timers: Timers;
  readonly platform: string;
}

/** `answersBefore` tells how many answers had been given when the request arrived. */
type BrowserRequest = SignedPayload & { readonly answersBefore: number };

/** After a stop, a kind has this long to return what it has found so far. */
const RESULT_AFTER_STOP_MS = 250;
/** How long the agent's pages stay focused after its last request. Many close their open menu as soon as they are not. */
export const FOCUSED_MS = 60_000;

/** Carries out the site's signed Browser Requests. Every response also lists the conversation's tabs. */
export function createBrowserRunner(parts: BrowserRunnerParts): SignedRequestRunner {
  const { browser, kinds, check, downloads, onAgentOpened, siteHosts, timers, platform } = parts;
  // Counts over all conversations, because it serves as a clock that orders answers and arrivals.
  let answersGiven = 0;
  /** For each tab, the website that the last answer named, and the number of the first answer that named it. */
  const toldWebsites = new WeakMap<BrowserTabPage, { website: string | null; since: number }>();
  const approvedWebsites = new Map<string, Set<string>>();
  /** For each conversation, the function that cancels the end of its pages' focus. */
  const focusEnds = new Map<string, () => void>();
  // The same set is handed out each time, so a website added during one request still counts in
  // the next.
  function approvedWebsitesOf(conversationId: string): Set<string> {
    const websites = approvedWebsites.get(conversationId) ?? new Set();
    approvedWebsites.set(conversationId, websites);
    return websites;
  }

  /** Returns undefined if the site only learned of the tab's current website after it had sent the request. */
  function toldWebsiteOf(page: BrowserTabPage | undefined, answersBefore: number): string | null | undefined {
    // Null means that no answer has named a website for this page. With `since` 3, a request
    // stamped 2 gets undefined and one stamped 3 gets the website.
    const told = page && toldWebsites.get(page);
    if (!told) return null;
    return told.since <= answersBefore ? told.website : undefined;
  }

  async function carryOut(request: BrowserRequest, conversationId: string, stop: AbortSignal) {
    // Comes first, so that a request stopped before its turn touches no tab.
    if (stop.aborted) return CANCELLED;
    const { tab, site } = isRecord(request.arguments) ? request.arguments : {};
    const namedPage = typeof tab === 'string' ? browser.pageOf(conversationId, tab) : undefined;
    const namedWebsite = typeof site === 'string' ? site : undefined;
    // Skipped if the request names no website or an unknown tab; the kind then has `toldWebsite`
    // to judge by.
    if (namedPage && namedWebsite !== undefined && websiteOf(namedPage.url()) !== namedWebsite)
      return WEBSITE_CHANGED;
    const kind = kinds.get(textOrNull(request.kind) ?? '');
    if (!kind) return refused('kind_not_carried');

    // The act begins before the kind runs and ends after it, since `act.end()` tells whether a
    // download was cancelled.
    const act = downloads.begin();
    const actsIn = (tabId: string) => {
      const page = browser.pageOf(conversationId, tabId);
      if (page) act.actIn(page.downloadKey);
    };
    // Looked up anew at each call, so that it covers tabs that joined the act while the kind ran.
    const pagesOfAct = () =>
      browser.pagesOf(conversationId).filter(({ downloadKey }) => act.isIn(downloadKey));
    const agentOpened = (tabId: string) => onAgentOpened(conversationId, tabId);
    if (typeof tab === 'string') actsIn(tab);

    const context = {
      conversationId,
      browser,
      stop,
      timers,
      platform,
      actsIn,
      pagesOfAct,
      agentOpened,
      namedWebsite,
      approvedWebsites: approvedWebsitesOf(conversationId),
      siteHosts,
      toldWebsite: toldWebsiteOf(namedPage, request.answersBefore),
    };
    const ran = await runBrowserKind(kind, request.arguments, context);
    const answer = withDialogWords(ran, pagesOfAct(), context.approvedWebsites);
    const pageKeys = browser.pagesOf(conversationId).map(({ downloadKey }) => downloadKey);
    // Spreading `false` adds nothing, so a flag is either true or absent.
    return adding(answer, {
      ...(act.end() && { download_cancelled: true }),
      ...(downloads.wasSavedIn(pageKeys) && { download_saved: true }),
    });
  }

  return createSignedRequestRunner<BrowserRequest>({
    name: 'BrowserRunner',
    async check(signed, ranIds) {
      // Read before the wait: an answer given while the check is pending came too late for the
      // site to know it when it sent this request.
      const answersBefore = answersGiven;
      const checked = await check(signed, ranIds);
      return checked.ok ? { ...checked, request: { ...checked.request, answersBefore } } : checked;
    },
    isOf: (request, work) => request.conversation_id === work.conversationId,
    timers,
    async run(request, stop) {
      const conversationId = request.conversation_id;
      if (typeof conversationId !== 'string') return failed('bad_arguments', { tabs: [] });
      // Collected before and after the run, so that the secrets of a page that this request closes
      // are still masked in the answer.
      const pages = new Set(browser.pagesOf(conversationId));
      focusEnds.get(conversationId)?.();
      const answer = await carryOut(request, conversationId, stop);
      // A timer that another run set during the wait would otherwise lose its cancel function when
      // `set` replaces it.
      focusEnds.get(conversationId)?.();
      const endFocus = () => {
        for (const { driver } of browser.pagesOf(conversationId)) void driver.setFocused(false);
      };
      focusEnds.set(conversationId, timers.after(FOCUSED_MS, endFocus));
      // Counted before the loop, so that `since` holds the number of this very answer.
      answersGiven++;
      for (const page of browser.pagesOf(conversationId)) {
        pages.add(page);
        const website = websiteOf(page.url());
        // An unchanged website keeps its old `since`. If answers 1 and 2 both name it, a request
        // stamped 1 stays valid.
        if (toldWebsites.get(page)?.website !== website)
          toldWebsites.set(page, { website, since: answersGiven });
      }
      // The tabs are added before the masking, so that their titles and addresses are masked too.
      const whole = adding(answer, { tabs: browser.tabsOf(conversationId) });
      return maskAnswer(
        withoutUnapproved(whole, approvedWebsitesOf(conversationId)),
        Array.from(pages, (page) => page.driver.heldSecrets.all()).flat(),
      );
    },
  });
}

/** Never fails, and ends soon after a stop, because Chrome may never respond to a command. */
function runBrowserKind(
  kind: BrowserKind,
  rawArguments: unknown,
  context: KindContext,
): Promise<RequestAnswer> {
  const { stop, timers } = context;
  const answerTo = (error: unknown) => {
    // After a stop, an error is most likely a result of the stop, so it counts as cancelled.
    if (stop.aborted) return CANCELLED;
    return error instanceof BadBrowserArguments ? failed('bad_arguments') : failedWith(error);
  };
  // The first `resolve` wins: a kind that returns within 250 ms of the stop still gives its own
  // answer. The listener would not hear an earlier stop, but `carryOut` has checked for one and
  // gets here without an `await` in between.
  return new Promise((resolve) => {
    stop.addEventListener('abort', () => timers.after(RESULT_AFTER_STOP_MS, () => resolve(CANCELLED)), {
      once: true,
    });
    kind(rawArguments, context).then(resolve, (error: unknown) => resolve(answerTo(error)));
  });
}

/**
 * Makes a new object, so that shared answers such as `CANCELLED` stay unchanged. A field given
 * here replaces one of the same name.
 */
function adding(answer: RequestAnswer, fields: Record<string, unknown>): RequestAnswer {
  return { ...answer, result: { ...answer.result, ...fields } };
}
