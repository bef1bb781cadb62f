import { vi } from 'vitest';

import { createListeners } from '@velmora/core/async/listeners';
import type { BrowserTab } from '@velmora/core/platform/browser-tabs-state';
import type { BuiltInBrowser, WatchedBrowserTabs } from '@velmora/core/platform/built-in-browser';

/** A Built-in Browser that records its calls, and whose tabs the test sets. Every conversation sees the same tabs. */
export function createHandBrowser() {
  const watchers = createListeners<[WatchedBrowserTabs]>();
  const done = async () => {};
  let tabs: BrowserTab[] = [];

  return {
    focus: vi.fn<BuiltInBrowser['focus']>(done),
    openWebsite: vi.fn<BuiltInBrowser['openWebsite']>(async () => ({ ok: true })),
    available: vi.fn<BuiltInBrowser['available']>(async () => 'ready'),
    takeoverWaits: vi.fn<BuiltInBrowser['takeoverWaits']>(done),
    takeoverEnds: vi.fn<BuiltInBrowser['takeoverEnds']>(done),
    workGoesOn: vi.fn<BuiltInBrowser['workGoesOn']>(done),
    workEnds: vi.fn<BuiltInBrowser['workEnds']>(done),
    clearProfile: vi.fn<BuiltInBrowser['clearProfile']>(done),

    watch(_: string, listener: (state: WatchedBrowserTabs) => void) {
      listener({ tabs, activeTabId: null });
      return watchers.on(listener);
    },

    /** `titles` are by tab id. A tab with null as its title has no page yet. */
    showTabs(titles: Record<string, string | null>, agentOpenedTabId?: string) {
      tabs = Object.entries(titles).map(([id, title]) => ({
        id,
        title: title ?? '',
        url: title === null ? '' : `https://${id}.example/`,
        loading: false,
      }));
      watchers.tell({ tabs, activeTabId: null, agentOpenedTabId });
    },
  };
}
