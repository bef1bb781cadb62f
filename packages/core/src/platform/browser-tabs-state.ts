export interface BrowserTab {
  id: string;
  url: string;
  title: string;
  loading: boolean;
}

/** The tabs that one conversation holds in the built-in browser, in the order they joined it. */
export interface BrowserTabsState {
  conversationId: string;
  tabs: BrowserTab[];
  activeTabId: string | null;
}
