import type { BrowserTabsState } from '@velmora/core/platform/browser-tabs-state';
import type { CdpConnection } from '../chrome/cdp-connection';
import { windowOf } from '../chrome/chrome-windows';
import { createHeldSecrets, type HeldSecrets } from '../tab-page/held-secrets';
import type { BrowserTabPage, PageTarget } from '../tab-page/chrome-tab-page';

/** The maximum number of tabs of one conversation. */
export const MOST_TABS = 10;

export interface HeldTab {
  /** The program's own id. Chrome's `targetId` never leaves the main process. */
  readonly id: string;
  readonly targetId: string;
  readonly conversationId: string;
  readonly page: BrowserTabPage;
}

/** Records which of Chrome's pages are the tabs of which conversation, and reports every change. */
export interface ChromeTabLedger {
  stateOf(conversationId: string): BrowserTabsState;
  /** Reports the conversation's tabs as they are now. */
  tell(conversationId: string): void;
  /** The conversation's tabs, in the order in which they were added. */
  heldBy(conversationId: string): HeldTab[];
  isFull(conversationId: string): boolean;
  tabOf(conversationId: string, tabId: string): HeldTab | undefined;
  tabOfTarget(targetId: string): HeldTab | undefined;
  /** A conversation that holds any tab has an active one. */
  activeTabOf(conversationId: string): HeldTab | undefined;
  activate(tab: HeldTab): void;
  /** Makes a target a tab of the conversation. A target that already is a tab of any conversation stays there. */
  take(connection: CdpConnection, conversationId: string, target: PageTarget, asCurrent: boolean): HeldTab;
  forget(targetId: string): void;
  targets(): string[];
  /** Returns the conversation of the oldest tab in this window. */
  conversationOfWindow(connection: CdpConnection, windowId: number): Promise<string | undefined>;
  /** The conversations that have a tab. */
  conversations(): string[];
}

export interface ChromeTabLedgerParts {
  makePage(
    connection: CdpConnection,
    target: PageTarget,
    onChange: () => void,
    heldSecrets: HeldSecrets,
  ): BrowserTabPage;
  onState(state: BrowserTabsState): void;
  newTabId(): string;
}

export function createChromeTabLedger({
  makePage,
  onState,
  newTabId,
}: ChromeTabLedgerParts): ChromeTabLedger {
  const tabsByTarget = new Map<string, HeldTab>();
  const activeTabs = new Map<string, HeldTab>();

  const heldBy = (conversationId: string) =>
    [...tabsByTarget.values()].filter((tab) => tab.conversationId === conversationId);
  const tell = (conversationId: string) => onState(tabsStateOf(conversationId));

  function tabsStateOf(conversationId: string): BrowserTabsState {
    const tabs = heldBy(conversationId).map(({ id, page }) => ({
      id,
      url: page.url(),
      title: page.title(),
      loading: page.isLoading(),
    }));
    return { conversationId, tabs, activeTabId: activeTabs.get(conversationId)?.id ?? null };
  }

  return {
    stateOf: tabsStateOf,
    tell,
    heldBy,
    isFull: (conversationId) => heldBy(conversationId).length >= MOST_TABS,
    tabOf: (conversationId, tabId) => heldBy(conversationId).find(({ id }) => id === tabId),
    tabOfTarget: (targetId) => tabsByTarget.get(targetId),
    activeTabOf: (conversationId) => activeTabs.get(conversationId),
    activate(tab) {
      // The tab may have closed while the caller waited for Chrome.
      if (!tabsByTarget.has(tab.targetId)) return;
      activeTabs.set(tab.conversationId, tab);
      tell(tab.conversationId);
    },

    take(connection, conversationId, target, asCurrent) {
      const { targetId } = target;
      const known = tabsByTarget.get(targetId);
      if (known) return known;

      const onChange = () => tabsByTarget.has(targetId) && tell(conversationId);
      // A form may open its next page in a new tab.
      const heldSecrets = heldBy(conversationId)[0]?.page.driver.heldSecrets ?? createHeldSecrets();
      const page = makePage(connection, target, onChange, heldSecrets);
      const tab = { id: newTabId(), targetId, conversationId, page };
      tabsByTarget.set(targetId, tab);
      if (asCurrent || !activeTabs.has(conversationId)) activeTabs.set(conversationId, tab);
      tell(conversationId);
      return tab;
    },

    forget(targetId) {
      const tab = tabsByTarget.get(targetId);
      if (!tab) return;
      const { conversationId } = tab;
      const place = heldBy(conversationId).indexOf(tab);
      tabsByTarget.delete(targetId);
      tab.page.close();
      if (activeTabs.get(conversationId) === tab) {
        const next = heldBy(conversationId)[Math.max(place - 1, 0)];
        if (next) activeTabs.set(conversationId, next);
        else activeTabs.delete(conversationId);
      }
      tell(conversationId);
    },

    targets: () => [...tabsByTarget.keys()],
    async conversationOfWindow(connection, windowId) {
      for (const tab of [...tabsByTarget.values()]) {
        if ((await windowOf(connection, tab.targetId)) === windowId) return tab.conversationId;
      }
      return undefined;
    },
    conversations: () => [...activeTabs.keys()],
  };
}
