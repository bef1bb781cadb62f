import {
  BROWSER_CONVERSATION_TABLES,
  type BrowserConversationRow,
  readBrowserConversations,
} from '@velmora/sync/local-chat-store/read-browser-conversations';
import { createSyncedRows, loadPageChatStore, type SyncedRows } from '../computer-parts/synced-rows';

export type BrowserConversationRows = SyncedRows<BrowserConversationRow>;

export const pageBrowserConversationRows = (loadStore = loadPageChatStore): BrowserConversationRows =>
  createSyncedRows({
    loadStore,
    tables: BROWSER_CONVERSATION_TABLES,
    read: readBrowserConversations,
    failureLine: '[GoneBrowserConversations] the conversations were not read',
  });
