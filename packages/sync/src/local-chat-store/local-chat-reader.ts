import { wrapPowerSyncWithKysely, type PowerSyncKyselyDatabase } from '@powersync/kysely-driver';
import { CamelCasePlugin } from 'kysely';
import type { LocalWorkspaceStore, WorkspaceDatabase } from '../local-workspace-store/local-workspace-store';
import type { ChatTables } from './chat-tables';

export const AI_CONVERSATIONS_STREAM = 'my_ai_conversations';

export type ChatQueryBuilder = PowerSyncKyselyDatabase<ChatTables>;

/** Gives the chat access to the local database. Each read must request the query builder again. */
export interface LocalChatReader {
  /** Opens the database without checking to which person its rows belong. */
  openLocal(): Promise<WorkspaceDatabase>;
  /** Fails before the first open. */
  queryBuilder(): ChatQueryBuilder;
  powerSync(): WorkspaceDatabase | null;
  connect(): Promise<void>;
  disconnectAndClear(): Promise<void>;
  /** Like `disconnectAndClear`, but a failure is only logged. */
  clear(): Promise<void>;
}

export function createLocalChatStore({
  workspaceStore,
}: {
  workspaceStore: LocalWorkspaceStore;
}): LocalChatReader {
  workspaceStore.subscribeOnConnect([AI_CONVERSATIONS_STREAM]);
  let queries: { builder: ChatQueryBuilder; over: WorkspaceDatabase } | null = null;

  const reader: LocalChatReader = {
    async openLocal() {
      const database = await workspaceStore.openLocal();
      if (queries?.over !== database) {
        const builder = wrapPowerSyncWithKysely<ChatTables>(database, { plugins: [new CamelCasePlugin()] });
        queries = { builder, over: database };
      }
      return database;
    },

    queryBuilder() {
      if (!queries) throw new Error('The query builder is not ready: open the chat store first.');
      return queries.builder;
    },

    powerSync: () => (queries ? workspaceStore.powerSync() : null),

    async connect() {
      await reader.openLocal();
      await workspaceStore.connect();
    },

    disconnectAndClear: () => workspaceStore.clear(),

    async clear() {
      try {
        await workspaceStore.clear();
      } catch (error) {
        console.warn('[PowerSync] Storage clear failed:', error);
      }
    },
  };
  return reader;
}
