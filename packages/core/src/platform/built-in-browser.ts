import type { BrowserTabsState } from './browser-tabs-state';

export interface TakeoverPlace {
  conversationId: string;
  tabId?: string;
}

export interface WatchedBrowserTabs extends Omit<BrowserTabsState, 'conversationId'> {
  /** The tab in which the agent has just opened a page. */
  agentOpenedTabId?: string;
}

export type OpenWebsiteAnswer = { ok: true } | { ok: false; reason: 'not_web' | 'too_many_tabs' };

/** The browser that the agent and the person share. Each conversation has its own window. */
export interface BuiltInBrowser {
  focus(conversationId: string, tabId?: string): Promise<void>;
  openWebsite(conversationId: string, url: string): Promise<OpenWebsiteAnswer>;
  /** If this rejects, treat it as "ready". */
  available(): Promise<'ready' | 'no_chrome'>;
  /** Called while the agent waits for the person to act in its tab, for example to sign in to a website. */
  takeoverWaits(place: TakeoverPlace): Promise<void>;
  takeoverEnds(conversationId: string): Promise<void>;
  /** Called while the agent works in a conversation. The browser then marks its pages. */
  workGoesOn(conversationId: string): Promise<void>;
  workEnds(conversationId: string): Promise<void>;
  clearProfile(): Promise<void>;
  watch(conversationId: string, listener: (state: WatchedBrowserTabs) => void): () => void;
}
