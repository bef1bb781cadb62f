import type { LocalWorkspaceStore, WorkspaceDatabase } from '../local-workspace-store/local-workspace-store';
import { watchSidebarOf, type SidebarSnapshot, type SidebarWatchState } from './sidebar-watch';

export const TREE_STREAMS = ['page_tree_owned', 'page_tree_shared', 'page_favorites'] as const;

/** Reads documents from the local database. */
export interface DocumentStoreOverWorkspace {
  open(userId: string): Promise<void>;
  /** A failure is only logged, because the documents on the device can still be read. */
  connect(userId: string): Promise<void>;
  /** After a failed read, the next change reads again. */
  watchSidebar(onSnapshot: (snapshot: SidebarSnapshot) => void, onFailure?: () => void): () => void;
  renewAccess(): Promise<void>;
  /** Fails if the store is not open for anybody. */
  database(): WorkspaceDatabase;
  connectedAt(): Date | null;
  clear(): Promise<void>;
}

export function createLocalDocumentStore({
  workspaceStore,
}: {
  workspaceStore: LocalWorkspaceStore;
}): DocumentStoreOverWorkspace {
  workspaceStore.subscribeOnConnect(TREE_STREAMS);
  /** The generation of the store in which the sync was last known to be up to date. */
  let caughtUpAt: number | null = null;

  const notOpen = () => new Error('The Local Workspace Store is not open for the pages yet.');

  return {
    open: (userId) => workspaceStore.openFor(userId),

    async connect(userId) {
      try {
        await workspaceStore.connect(userId);
      } catch (error) {
        console.warn('[document] the page sync did not connect:', error);
      }
    },

    watchSidebar(onSnapshot, onFailure) {
      const database = workspaceStore.powerSync();
      if (!database) throw notOpen();
      const state: SidebarWatchState = {
        openedFor: workspaceStore.openedFor,
        connectedAt: workspaceStore.connectedAt,
        isCaughtUp: () => caughtUpAt === workspaceStore.generation(),
        markCaughtUp() {
          caughtUpAt = workspaceStore.generation();
        },
      };
      return watchSidebarOf(database, onSnapshot, state, onFailure);
    },

    renewAccess: () => workspaceStore.renewAccess(),

    database() {
      const database = workspaceStore.powerSync();
      if (!database || workspaceStore.openedFor() === null) throw notOpen();
      return database;
    },

    connectedAt: () => workspaceStore.connectedAt(),
    clear: () => workspaceStore.clear(),
  };
}
