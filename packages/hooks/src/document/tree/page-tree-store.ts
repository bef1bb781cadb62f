import type { SidebarLists, SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import { earlyIds } from '@velmora/core/http/early-ids';
import { withHeldRows } from '@velmora/core/value/with-held-rows';
import type { DocumentStoreOverWorkspace } from '@velmora/sync/document/local-document-store';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { followReach } from './follow-reach';
import { keepShareRoots } from './keep-share-roots';
import { renewAccessOf } from './renew-access-of';
import { createSidebarLists } from './sidebar-lists';

export interface PageTreeState extends SidebarLists {
  /** Whether the lists were read. If false, an empty list does not mean that there are no pages. */
  isRead: boolean;
  /** Whether the local database could not be opened, so that the pages are unknown. */
  hasFailed: boolean;
  /** Whether the sync is complete. If false, a missing page may still arrive. */
  caughtUp: boolean;
  /** Resolves when the pages were read, when the database cannot be opened, or when `stop` is called. Never rejects. */
  start(): Promise<void>;
  /** Tries again to open the local database. */
  readAgain: () => void;
  /** Shows a page with an early id (`earlyIds`). It stays in the list until the sync brings its row. */
  showNew(page: SidebarPageRow): void;
  dropNew(id: string): void;
  /** Shows a change at once, until the next snapshot arrives. */
  patchRow(pageId: string, patch: Partial<SidebarPageRow>): void;
  stop(): void;
  /** Follows the pages again after `stop`, for a request that is still under way. */
  followAgain(): void;
}

export type PageTreeStore = StoreApi<PageTreeState>;

export interface PageTreeParts {
  store: Pick<DocumentStoreOverWorkspace, 'open' | 'watchSidebar' | 'renewAccess'>;
  meId: string;
}

/** The person's pages in the local database. Each snapshot replaces all lists, but not what has not changed in them. */
export function createPageTreeStore({ store, meId }: PageTreeParts): PageTreeStore {
  let started: Promise<void> | null = null;
  let isStopped = false;
  let endStart = () => {};
  let stopWatch = () => {};
  const checkReach = followReach(meId, () => renewAccessOf(store));
  const withKeptShareRoots = keepShareRoots();
  const listsOf = createSidebarLists(meId);
  /** The pages that were created here and that the sync has not brought yet. */
  let newIds = new Set<string>();

  return createStore<PageTreeState>()((set, get) => {
    const withoutNew = () => get().pages.filter(({ id }) => !newIds.has(id));

    function withNew<Lists extends SidebarLists>(lists: Lists): Lists {
      if (newIds.size === 0) return lists;
      const rows = get()
        .pages.filter(({ id }) => newIds.has(id))
        .map(withSiteIds)
        .filter(({ id }) => ![lists.pages, lists.archived, lists.trash].some((list) => holdsPage(list, id)));
      newIds = new Set(rows.map(({ id }) => id));
      return { ...lists, pages: lists.pages.concat(rows) };
    }

    async function watch(): Promise<void> {
      try {
        await store.open(meId);
        if (isStopped) return;
        stopWatch = store.watchSidebar((snapshot) => {
          if (isStopped) return;
          const { caughtUp, rows } = snapshot;
          // On a new computer, the first rows must still be synced.
          const isRead = get().isRead || caughtUp || rows.length > 0;
          const lists = withNew(listsOf(withKeptShareRoots(snapshot)));
          set({ ...withHeldLists(get(), lists), isRead, caughtUp });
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

      showNew(page) {
        newIds.add(page.id);
        set({ pages: get().pages.concat(page) });
        void earlyIds.whenCreated(page.id).then(() => set(withNew({ ...get(), pages: withoutNew() })));
      },

      dropNew(id) {
        newIds.delete(id);
        set({ pages: get().pages.filter((page) => page.id !== id) });
      },

      patchRow(id, patch) {
        const pageId = earlyIds.currentId(id);
        for (const list of ['pages', 'archivedPages'] as const) {
          const rows = get()[list];
          if (holdsPage(rows, pageId))
            set({ [list]: rows.map((row) => (row.id === pageId ? { ...row, ...patch } : row)) });
        }
      },

      stop() {
        if (isStopped) return;
        isStopped = true;
        stopWatch();
        endStart();
      },

      followAgain() {
        if (!isStopped) return;
        isStopped = false;
        void watch();
      },
    };
  });
}

const withHeldLists = (held: SidebarLists, next: SidebarLists): SidebarLists => ({
  pages: withHeldRows(held.pages, next.pages),
  archived: withHeldRows(held.archived, next.archived),
  archivedPages: withHeldRows(held.archivedPages, next.archivedPages),
  trash: withHeldRows(held.trash, next.trash),
  projects: withHeldRows(held.projects, next.projects),
});

const withSiteIds = (page: SidebarPageRow): SidebarPageRow => ({
  ...page,
  id: earlyIds.currentId(page.id),
  parent_id: page.parent_id && earlyIds.currentId(page.parent_id),
  root_id: earlyIds.currentId(page.root_id),
  share_root_id: earlyIds.currentId(page.share_root_id),
});

export const holdsPage = (pages: readonly { id: string }[], id: string) =>
  pages.some((page) => page.id === id);
