import type { BrowserConversationRow } from '@velmora/sync/local-chat-store/read-browser-conversations';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import { followLastUsedWindow, type LastUsedFollower } from '../computer-parts/follow-last-used-window';
import type { BrowserConversationRows } from './browser-conversation-rows';

export interface GoneBrowserConversationsParts {
  /** Asks the site, never a kept copy: offline, no tab is closed. */
  thisComputer: { id(): Promise<string> };
  programWindows: LastUsedFollower['programWindows'];
  builtInBrowser: Pick<VelmoraDesktop['builtInBrowser'], 'conversations' | 'closeConversation'>;
  rows: BrowserConversationRows;
}

/**
 * A companion of the shell that closes the tabs of each conversation that was deleted, or whose browser is no longer
 * this computer's. It works in the Last-used Window alone.
 */
export function goneBrowserConversations(parts: GoneBrowserConversationsParts): () => () => void {
  return () => {
    let stopWork: (() => void) | null = null;
    const follow = (isLastUsed: boolean) => {
      if (isLastUsed) stopWork ??= startWork(parts);
      else {
        stopWork?.();
        stopWork = null;
      }
    };
    const stopFollowing = followLastUsedWindow({ programWindows: parts.programWindows, follow });
    return () => {
      stopFollowing();
      follow(false);
    };
  };
}

function startWork({ thisComputer, builtInBrowser, rows }: GoneBrowserConversationsParts): () => void {
  let isStopped = false;
  let stopWatching = () => {};

  async function closeGone(read: readonly BrowserConversationRow[], computerId: string): Promise<void> {
    const own = new Set(read.filter((row) => row.browser_computer_id === computerId).map(({ id }) => id));
    try {
      for (const id of await builtInBrowser.conversations()) {
        if (!isStopped && !own.has(id)) await builtInBrowser.closeConversation(id);
      }
    } catch (error) {
      console.warn('[GoneBrowserConversations] the tabs were not closed', error);
    }
  }

  // Before the first sync, the empty table would make every conversation look gone.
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
