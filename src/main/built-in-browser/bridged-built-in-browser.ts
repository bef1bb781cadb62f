import type { BrowserTabsState } from '@velmora/core/platform/browser-tabs-state';
import type { OpenWebsiteAnswer } from '@velmora/core/platform/built-in-browser';
import { addressOf } from './address-of';
import type { TakeoverCursor } from './agent-cursor/takeover-cursor';
import type { WorkingConversations } from './agent-cursor/working-conversations';
import type { FindChrome } from './chrome/find-chrome';
import type { ChromeProfile } from './profile/chrome-profile';
import type { ChromeTabs } from './tabs/chrome-tabs';

/** The Built-in Browser as the program's pages reach it over the bridge. */
export interface BridgedBuiltInBrowser
  extends
    TakeoverCursor,
    Pick<WorkingConversations, 'workGoesOn' | 'workEnds'>,
    Pick<ChromeTabs, 'focus' | 'closeConversation' | 'conversations'>,
    Pick<ChromeProfile, 'signedInAs'> {
  /** Opens a typed address in a new tab in front, for the person to sign in there. */
  openWebsite(conversationId: string, typed: string): Promise<OpenWebsiteAnswer>;
  available(): 'ready' | 'no_chrome';
  clearProfile(): Promise<void>;
  stateOf(conversationId: string): BrowserTabsState;
  /** Must be called with the address at which people open Velmora's website, if it is not that of the program's requests. */
  siteIsAlsoAt(address: string): void;
}

export interface BridgedBrowserParts {
  readonly browser: ChromeTabs;
  readonly takeover: TakeoverCursor;
  readonly working: WorkingConversations;
  readonly findChrome: FindChrome;
  readonly profile: ChromeProfile;
  readonly siteHosts: Set<string>;
}

export function bridgedBuiltInBrowser(parts: BridgedBrowserParts): BridgedBuiltInBrowser {
  const { browser, takeover, working, findChrome, profile, siteHosts } = parts;
  return {
    ...takeover,
    workGoesOn: working.workGoesOn,
    workEnds: working.workEnds,
    focus: browser.focus,
    stateOf: browser.state,
    closeConversation: browser.closeConversation,
    conversations: browser.conversations,
    signedInAs: profile.signedInAs,
    clearProfile: profile.clear,
    siteIsAlsoAt: (address) => void siteHosts.add(new URL(address).host),
    available: () => (findChrome() === null ? 'no_chrome' : 'ready'),
    async openWebsite(conversationId, typed) {
      const address = addressOf(typed);
      if (address === null) return { ok: false, reason: 'not_web' };
      const opened = await browser.newTab(conversationId);
      if (!opened.ok) return opened;
      void browser.pageOf(conversationId, opened.tabId)?.open(address);
      await browser.focus(conversationId, opened.tabId);
      return { ok: true };
    },
  };
}
