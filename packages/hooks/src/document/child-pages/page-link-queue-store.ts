import type { PendingChildBlocks } from '@velmora/core/document/child-blocks/pending-child-blocks';
import { earlyIds } from '@velmora/core/http/early-ids';
import { createStore, type StoreApi } from 'zustand/vanilla';

type IdsByParent = Readonly<Record<string, readonly string[]>>;

export interface PageLinkQueueState {
  adds: IdsByParent;
  removals: IdsByParent;
  /** Null means the top level. */
  parentChanged(id: string, oldParentId: string | null, newParentId: string | null): void;
  addsFor(parentId: string): string[];
  removalsFor(parentId: string): string[];
  /**
   * Must be called with the links that the body of a page contains. Links that are missing in `shownIds` stay in the
   * queue until the page is opened again, because the tree may not have been up to date.
   */
  appended(parentId: string, shownIds: readonly string[]): void;
  removed(parentId: string, removedIds: readonly string[]): void;
}

export type PageLinkQueueStore = StoreApi<PageLinkQueueState>;

/**
 * The links to child pages that a page must add or remove when it is next opened. Kept for one visit of the documents.
 * `acrossApps` is the queue of the window, which is kept longer. A link is only removed from it when the body shows the
 * link.
 */
export function createPageLinkQueueStore(
  acrossApps: Pick<PendingChildBlocks, 'queuedChildBlocksFor' | 'markChildBlocksAdded'>,
): PageLinkQueueStore {
  return createStore<PageLinkQueueState>()((set, get) => ({
    adds: {},
    removals: {},

    parentChanged(id, oldParentId, newParentId) {
      if (oldParentId === newParentId) return;
      const { adds, removals } = get();
      set({ removals: withId(removals, oldParentId, id), adds: withId(adds, newParentId, id) });
    },

    addsFor: (parentId) => [
      ...new Set([...(get().adds[parentId] ?? []), ...acrossApps.queuedChildBlocksFor(parentId)]),
    ],
    removalsFor: (parentId) => [...(get().removals[parentId] ?? [])],

    appended(parentId, shownIds) {
      set({ adds: withoutIds(get().adds, parentId, shownIds) });
      acrossApps.markChildBlocksAdded(parentId, shownIds);
    },
    removed: (parentId, removedIds) => set({ removals: withoutIds(get().removals, parentId, removedIds) }),
  }));
}

/** Both pages may still be named by their early ids, although the site has created them. */
function withId(queued: IdsByParent, parentId: string | null, id: string): IdsByParent {
  if (parentId === null) return queued;
  const key = earlyIds.currentId(parentId);
  return { ...queued, [key]: [...new Set([...(queued[key] ?? []), earlyIds.currentId(id)])] };
}

function withoutIds(queued: IdsByParent, parentId: string, done: readonly string[]): IdsByParent {
  const ids = queued[parentId];
  return ids ? { ...queued, [parentId]: ids.filter((id) => !done.includes(id)) } : queued;
}
