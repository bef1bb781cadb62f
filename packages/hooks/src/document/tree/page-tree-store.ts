import type { SidebarLists, SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import type { DocumentStoreOverWorkspace } from '@velmora/sync/document/local-document-store';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { followReach } from './follow-reach';
import { keepShareRoots } from './keep-share-roots';
import { renewAccessOf } from './renew-access-of';
import { sidebarListsOf } from './sidebar-lists';

export interface PageTreeState extends SidebarLists {
  /** Until the lists are read, or cannot be, an empty one does not mean that there are no pages. */
  isRead: boolean;
  /** The device's list could not be opened, so nobody knows which pages there are. */
  hasFailed: boolean;
  /** Until the sync has caught up, a missing page may still be on its way. */
  caughtUp: boolean;
  /** Resolves at the first snapshot, when the database does not open, or at `stop`. Never rejects. */
  start(): Promise<void>;
  /** Another try after the device's list could not be opened. */
  readAgain: () => void;
  /** Shows a change at once. It lasts until the next snapshot. */
  patchRow(pageId: string, patch: Partial<SidebarPageRow>): void;
  stop(): void;
}

export type PageTreeStore = StoreApi<PageTreeState>;

export interface PageTreeParts {
  store: Pick<DocumentStoreOverWorkspace, 'open' | 'watchSidebar' | 'renewAccess'>;
  meId: string;
}

/** The person's pages as the local database holds them. Each snapshot replaces every list. */
export function createPageTreeStore({ store, meId }: PageTreeParts): PageTreeStore {
  let started: Promise<void> | null = null;
  let isStopped = false;
  let endStart = () => {};
  let stopWatch = () => {};
  const checkReach = followReach(meId, () => renewAccessOf(store));
  const withKeptShareRoots = keepShareRoots();

  return createStore<PageTreeState>()((set, get) => {
    async function watch(): Promise<void> {
      try {
        await store.open(meId);
        if (isStopped) return;
        stopWatch = store.watchSidebar((snapshot) => {
          if (isStopped) return;
          const { caughtUp, rows } = snapshot;
          // On a new computer the sync still has to bring the first rows.
          const isRead = get().isRead || caughtUp || rows.length > 0;
          set({ ...sidebarListsOf(withKeptShareRoots(snapshot), meId), isRead, caughtUp });
          endStart();
          checkReach(snapshot);
        });
      } catch (error) {
        if (!isStopped) {
          console.warn('[document] the local document store did not open:', error);
          set({ hasFailed: true });
        }
        endStart();
      }
    }

    return {
      pages: [],
      archived: [],
      archivedPages: [],
      trash: [],
      projects: [],
      isRead: false,
      hasFailed: false,
      caughtUp: false,

      start: () =>
        (started ??= new Promise((resolve) => {
          endStart = resolve;
          if (isStopped) resolve();
          else void watch();
        })),

      readAgain() {
        set({ hasFailed: false });
        void watch();
      },

      patchRow(pageId, patch) {
        for (const list of ['pages', 'archivedPages'] as const) {
          const rows = get()[list];
          if (rows.some(({ id }) => id === pageId))
            set({ [list]: rows.map((row) => (row.id === pageId ? { ...row, ...patch } : row)) });
        }
      },

      stop() {
        if (isStopped) return;
        isStopped = true;
        stopWatch();
        endStart();
      },
    };
  });
}

export const holdsPage = (pages: readonly { id: string }[], id: string) =>
  pages.some((page) => page.id === id);
