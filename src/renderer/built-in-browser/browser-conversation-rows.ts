import { createLocalListReader } from '@velmora/hooks/chat/local-list-reader';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import {
  BROWSER_CONVERSATION_TABLES,
  type BrowserConversationRow,
  readBrowserConversations,
} from '@velmora/sync/local-chat-store/read-browser-conversations';

export interface BrowserConversationRows {
  /** The listener hears every read of the rows. Returns the function that ends the watch. */
  watchRows(listener: (rows: readonly BrowserConversationRow[]) => void): () => void;
  /** Settles once the local database has finished its first sync. */
  firstSync(): Promise<void>;
}

/** The chat store brings the sync client with it, so it is loaded only when it is needed. */
export const pageBrowserConversationRows = () =>
  createBrowserConversationRows(
    async () => (await import('@velmora/sync/web/page-local-chat-store')).pageLocalChatStore,
  );

export function createBrowserConversationRows(
  loadStore: () => Promise<LocalChatReader>,
): BrowserConversationRows {
  return {
    watchRows(listener) {
      let isStopped = false;
      const reader = createLocalListReader({
        tables: BROWSER_CONVERSATION_TABLES,
        async read(opened) {
          const rows = await readBrowserConversations(opened.queryBuilder());
          if (!isStopped) listener(rows);
        },
      });
      const start = async () => {
        const store = await loadStore();
        await store.openLocal();
        if (!isStopped) await reader.start(store);
      };
      start().catch((error: unknown) => {
        console.warn('[GoneBrowserConversations] the conversations were not read', error);
      });
      return () => {
        isStopped = true;
        reader.dispose();
      };
    },
    async firstSync() {
      const database = await (await loadStore()).openLocal();
      await database.waitForFirstSync();
    },
  };
}
