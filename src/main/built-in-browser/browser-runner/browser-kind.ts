import type { RequestAnswer } from '@velmora/core/platform/signed-request';
import type { Timers } from '@velmora/core/time/timers';
import type { BrowserTabPage } from '../tab-page/chrome-tab-page';
import type { ChromeBrowser } from '../tabs/chrome-browser';

/** One kind of Browser Request. It throws `BadBrowserArguments` for arguments that it does not take. */
export type BrowserKind = (rawArguments: unknown, context: KindContext) => Promise<RequestAnswer>;

export interface KindContext {
  readonly conversationId: string;
  readonly browser: ChromeBrowser;
  /** Fires at the request's expiry, at the site's cancel and when the asking page goes. */
  readonly stop: AbortSignal;
  readonly timers: Timers;
  readonly platform: string;
  /** Whether the tab is on another website than the one that the request names. `address` is the tab's, if it is known better. */
  hasLeftItsSite(address?: string): boolean;
  /** The kind acts in this tab too, so a download that begins there is the agent's. */
  actsIn(tabId: string): void;
  /** The tabs that the request acts in, and those that they have opened meanwhile. */
  pagesOfAct(): BrowserTabPage[];
  /** The kind has opened a page in this tab. */
  agentOpened(tabId: string): void;
}

export class BadBrowserArguments extends Error {}
