import type { RequestAnswer } from '@velmora/core/platform/signed-request';
import type { Timers } from '@velmora/core/time/timers';
import type { BrowserTabPage } from '../tab-page/chrome-tab-page';
import type { ChromeBrowser } from '../chrome-browser';

/** Carries out one kind of Browser Request. Throws `BadBrowserArguments` for invalid arguments. */
export type BrowserKind = (rawArguments: unknown, context: KindContext) => Promise<RequestAnswer>;

export interface KindContext {
  readonly conversationId: string;
  readonly browser: ChromeBrowser;
  /** Aborted when the request expires, when the site cancels it, and when the page that asked is gone. */
  readonly stop: AbortSignal;
  readonly timers: Timers;
  readonly platform: string;
  /** The website that the request names for its tab. The site names none for an empty page. */
  readonly namedWebsite: string | undefined;
  /**
   * The website of the tab as the site knew it when it sent the request, or null for an empty page. Undefined if the
   * site has only learned of the tab's current website since then.
   */
  readonly toldWebsite: string | null | undefined;
  /**
   * The websites that the conversation's requests have opened, read or acted on. The person has approved these. Each kind
   * adds its own.
   */
  readonly approvedWebsites: Set<string>;
  /** Velmora's own website, by each of its names. The person approves the agent's work there. */
  readonly siteHosts: ReadonlySet<string>;
  /** Must be called if the kind acts in this tab too, so that a download that begins there counts as the agent's. */
  actsIn(tabId: string): void;
  /** The tabs in which the request acts, and those that they have opened since. */
  pagesOfAct(): BrowserTabPage[];
  /** Must be called after the kind has opened a page in this tab. */
  agentOpened(tabId: string): void;
}

export class BadBrowserArguments extends Error {}
