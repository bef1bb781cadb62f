import type { BrowserConversationRow } from '@velmora/sync/local-chat-store/read-browser-conversations';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import type { ReportedThisComputer } from '../computer-parts/desktop-this-computer';
import { type LastUsedWork, whileLastUsed } from '../computer-parts/while-last-used';
import type { BrowserConversationRows } from './browser-conversation-rows';

export interface GoneBrowserConversationsParts {
  thisComputer: ReportedThisComputer;
  programWindows: LastUsedWork['programWindows'];
  builtInBrowser: Pick<VelmoraDesktop['builtInBrowser'], 'conversations' | 'closeConversation'>;
  rows: BrowserConversationRows;
  /**
   * Asks the site which computer's browser the conversation uses. Null if it uses none, or if the conversation was
   * deleted.
   */
  browserComputerOf(conversationId: string): Promise<string | null>;
}

/**
 * Closes the tabs of each conversation that was deleted, or that no longer uses this computer's browser. Runs next to
 * the shell, and only in the Last-used Window.
 */
export function goneBrowserConversations(parts: GoneBrowserConversationsParts): () => () => void {
  return () => whileLastUsed({ programWindows: parts.programWindows, start: () => startWork(parts) });
}

function startWork(parts: GoneBrowserConversationsParts): () => void {
  const { thisComputer, builtInBrowser, rows, browserComputerOf } = parts;
  let isStopped = false;
  let stopWatching = () => {};

  async function closeGone(read: readonly BrowserConversationRow[], computerId: string): Promise<void> {
    const own = new Set(read.filter((row) => row.browser_computer_id === computerId).map(({ id }) => id));
    try {
      for (const id of await builtInBrowser.conversations()) {
        if (isStopped || own.has(id)) continue;
        // The rows may be older than the tabs, because the agent of a new conversation can open a page before the
        // conversation's row has arrived here.
        if ((await browserComputerOf(id)) === computerId || isStopped) continue;
        await builtInBrowser.closeConversation(id);
      }
    } catch (error) {
      console.warn('[GoneBrowserConversations] the tabs were not closed', error);
    }
  }

  // Before the first sync, the table is empty, and every conversation would seem to be deleted.
  Promise.all([thisComputer.id(), rows.firstSync()]).then(
    ([computerId]) => {
      if (!isStopped) stopWatching = rows.watchRows((read) => void closeGone(read, computerId));
    },
    (error: unknown) => console.warn('[GoneBrowserConversations] this computer is not known', error),
  );

  return () => {
    isStopped = true;
    stopWatching();
  };
}
