import type { BrowserTab, BrowserTabsState } from '@velmora/core/platform/browser-tabs-state';
import type { CdpConnection } from '../chrome/cdp-connection';
import { restore } from '../chrome/chrome-windows';
import type { BrowserTabPage } from '../tab-page/chrome-tab-page';
import { type ChromeTabLedgerParts, createChromeTabLedger, type HeldTab } from './chrome-tab-ledger';
import { createChromeTabOpening, type OpenedTab } from './chrome-tab-opening';
import { createChromeTargetWatch } from './chrome-tab-watch';

/** The tabs of each conversation, in a Chrome window of its own. */
export interface ChromeTabs {
  state(conversationId: string): BrowserTabsState;
  tabsOf(conversationId: string): BrowserTab[];
  pageOf(conversationId: string, tabId: string): BrowserTabPage | undefined;
  pagesOf(conversationId: string): BrowserTabPage[];
  conversations(): string[];
  owns(targetId: string): boolean;
  /** Opens an empty tab. On macOS, this does not bring Chrome to the front. */
  newTab(conversationId: string): Promise<OpenedTab>;
  /** Brings a tab to the front for the person. `tabId` may be just the beginning of the id. */
  focus(conversationId: string, tabId?: string): Promise<void>;
  switchTab(conversationId: string, tabId: string): Promise<void>;
  closeTab(conversationId: string, tabId: string): Promise<void>;
  closeConversation(conversationId: string): Promise<void>;
}

export interface ChromeTabsParts extends ChromeTabLedgerParts {
  /** Returns null if no Chrome is installed. */
  connect(): Promise<CdpConnection | null>;
  /** Called once for each run of Chrome. */
  onConnection(connection: CdpConnection): Promise<void>;
  readonly platform: string;
}

const EMPTY_PAGE = 'about:blank';
const NEW_TAB_PAGE = 'chrome://newtab/';

export function createChromeTabs(parts: ChromeTabsParts): ChromeTabs {
  const { connect, onConnection, platform } = parts;
  // On macOS, activating a window would bring Chrome in front of the program that the person is using.
  const agentActivates = platform !== 'darwin';
  const claimed = new Set<string>();
  const ledger = createChromeTabLedger(parts);
  const { watch, watched } = createChromeTargetWatch({ ledger, claimed, onConnection });
  const { openInTurn } = createChromeTabOpening({ ledger, reachChrome, claimed });

  async function reachChrome(): Promise<CdpConnection> {
    const connection = await connect();
    if (!connection) throw new Error('This computer has no Google Chrome.');
    await watch(connection);
    return connection;
  }

  /** Chrome refuses if the tab is already closed. There is then nothing to do. */
  async function sendAbout({ targetId }: HeldTab, method: string): Promise<void> {
    await watched()
      ?.send(method, { targetId })
      .catch(() => {});
  }

  async function close(tab: HeldTab): Promise<void> {
    ledger.forget(tab.targetId);
    await sendAbout(tab, 'Target.closeTarget');
  }

  function namedOrActiveTab(conversationId: string, tabId: string | undefined): HeldTab | undefined {
    const named = tabId ? ledger.heldBy(conversationId).find(({ id }) => id.startsWith(tabId)) : undefined;
    return named ?? ledger.activeTabOf(conversationId);
  }

  return {
    state: ledger.stateOf,
    tabsOf: (conversationId) => ledger.stateOf(conversationId).tabs,
    pageOf: (conversationId, tabId) => ledger.tabOf(conversationId, tabId)?.page,
    pagesOf: (conversationId) => ledger.heldBy(conversationId).map(({ page }) => page),
    conversations: ledger.conversations,
    owns: (targetId) => ledger.tabOfTarget(targetId) !== undefined,
    newTab: (conversationId) => openInTurn(conversationId, EMPTY_PAGE, agentActivates),

    async focus(conversationId, tabId) {
      const tab = namedOrActiveTab(conversationId, tabId);
      if (!tab) {
        await openInTurn(conversationId, NEW_TAB_PAGE, true);
        return;
      }
      await restore(await reachChrome(), tab.targetId).catch(() => {});
      ledger.activate(tab);
      await sendAbout(tab, 'Target.activateTarget');
    },

    async switchTab(conversationId, tabId) {
      const tab = ledger.tabOf(conversationId, tabId);
      if (!tab) return;
      ledger.activate(tab);
      if (agentActivates) await sendAbout(tab, 'Target.activateTarget');
    },

    async closeTab(conversationId, tabId) {
      const tab = ledger.tabOf(conversationId, tabId);
      if (tab) await close(tab);
    },

    async closeConversation(conversationId) {
      for (const tab of ledger.heldBy(conversationId)) await close(tab);
    },
  };
}
