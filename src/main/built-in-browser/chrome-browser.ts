/*
 * Joins the tabs of Chrome with the parts that work across them and offers the result as one
 * object. The caller supplies the downloads and the cursor, while the page factory, the tab ids
 * and the clipboards are settled here.
 */
import { randomUUID } from 'node:crypto';
import type { ChromeCursor } from './agent-cursor/chrome-cursor';
import type { AgentDownloads } from './agent-downloads/agent-downloads';
import { watchChromeDownloads } from './agent-downloads/watch-chrome-downloads';
import { type AgentClipboard, createAgentClipboards } from './page-acting/agent-clipboard';
import { createChromeTabPage } from './tab-page/chrome-tab-page';
import { type ChromeTabs, type ChromeTabsParts, createChromeTabs } from './tabs/chrome-tabs';

export interface ChromeBrowser extends ChromeTabs {
  readonly cursor: ChromeCursor;
  clipboardOf(conversationId: string): AgentClipboard;
}

export interface ChromeBrowserParts extends Pick<ChromeTabsParts, 'connect' | 'onState' | 'platform'> {
  readonly downloads: AgentDownloads;
  readonly cursor: ChromeCursor;
}

/** Combines the tabs with their pages, the cancelling of downloads and the cursor. */
export function createChromeBrowser({ downloads, cursor, ...parts }: ChromeBrowserParts): ChromeBrowser {
  const tabs: ChromeTabs = createChromeTabs({
    ...parts,
    makePage: createChromeTabPage,
    newTabId: randomUUID,
    // Uses the tabs inside their own creation, so a connection may be reported only after
    // createChromeTabs has returned. The watcher gets the ownership check of these tabs.
    onConnection: (connection) => watchChromeDownloads(connection, downloads, tabs.owns),
  });
  return { ...tabs, cursor, clipboardOf: createAgentClipboards() };
}
