export interface BrowserTab {
  id: string;
  url: string;
  title: string;
  loading: boolean;
}

/** The tabs of a conversation in the built-in browser, in the order in which they were added. */
export interface BrowserTabsState {
  conversationId: string;
  tabs: BrowserTab[];
  activeTabId: string | null;
}
