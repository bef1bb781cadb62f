import { createLocalListReader } from '@velmora/hooks/chat/local-list-reader';
import { hasSyncedOnce } from '@velmora/sync/local-chat-store/first-sync';
import type { ChatQueryBuilder, LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';

/** Reads rows of the local database for work that has no screen. */
export interface SyncedRows<Row> {
  /**
   * Calls the listener with the rows at each change, except while the tables may only be empty because the sync has
   * not filled them yet. Returns the function that stops it.
   */
  watchRows(listener: (rows: readonly Row[]) => void): () => void;
  /** Settles once the local database has finished its first sync. */
  firstSync(): Promise<void>;
}

export interface SyncedRowsParts<Row> {
  loadStore(): Promise<LocalChatReader>;
  tables: readonly string[];
  read(queries: ChatQueryBuilder): Promise<readonly Row[]>;
  /** The message for the console if the watch could not start. */
  failureLine: string;
}

/** Loaded only when needed, because the chat store includes the sync client. */
export const loadPageChatStore = async (): Promise<LocalChatReader> =>
  (await import('@velmora/sync/web/page-local-chat-store')).pageLocalChatStore;

export function createSyncedRows<Row>(parts: SyncedRowsParts<Row>): SyncedRows<Row> {
  const { loadStore, tables, read, failureLine } = parts;
  return {
    watchRows(listener) {
      let isStopped = false;
      const reader = createLocalListReader({
        tables,
        async read(opened) {
          const rows = await read(opened.queryBuilder());
          if (!isStopped && hasSyncedOnce(opened.powerSync())) listener(rows);
        },
      });
      const start = async () => {
        const store = await loadStore();
        await store.openLocal();
        if (!isStopped) await reader.start(store);
      };
      start().catch((error: unknown) => console.warn(failureLine, error));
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
