import type { RequestAnswer } from '@velmora/core/platform/signed-request';
import type { Timers } from '@velmora/core/time/timers';
import type { BrowserTabPage } from '../tab-page/chrome-tab-page';
import type { ChromeBrowser } from '../tabs/chrome-browser';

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
  readonly namedSite: string | undefined;
  /** The website that the tab showed in the answer before, or null for an empty page. */
  readonly toldSite: string | null;
  /** Whether any request of the conversation has named this website. The person has then approved it. */
  hasNamed(site: string): boolean;
  /** Must be called if the kind acts in this tab too, so that a download that begins there counts as the agent's. */
  actsIn(tabId: string): void;
  /** The tabs in which the request acts, and those that they have opened since. */
  pagesOfAct(): BrowserTabPage[];
  /** Must be called after the kind has opened a page in this tab. */
  agentOpened(tabId: string): void;
}

export class BadBrowserArguments extends Error {}
