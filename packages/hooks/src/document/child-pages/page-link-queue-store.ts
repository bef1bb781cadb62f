import type { PendingChildBlocks } from '@velmora/core/document/child-blocks/pending-child-blocks';
import { createStore, type StoreApi } from 'zustand/vanilla';

type IdsByFather = Readonly<Record<string, readonly string[]>>;

export interface PageLinkQueueState {
  adds: IdsByFather;
  removals: IdsByFather;
  /** Null stands for the top level. */
  fatherChanged(id: string, oldFatherId: string | null, newFatherId: string | null): void;
  addsFor(fatherId: string): string[];
  removalsFor(fatherId: string): string[];
  /** Ids that are not reported here, because the tree had not caught up, stay owed until the next open. */
  appended(fatherId: string, shownIds: readonly string[]): void;
  removed(fatherId: string, removedIds: readonly string[]): void;
}

export type PageLinkQueueStore = StoreApi<PageLinkQueueState>;

/**
 * The page-link blocks that each father must add or drop when it next opens. It lives for one visit of the
 * documents. `acrossApps` is the window's queue, which outlives the visit and so is only read until a block shows.
 */
export function createPageLinkQueueStore(
  acrossApps: Pick<PendingChildBlocks, 'queuedChildBlocksFor' | 'markChildBlocksAdded'>,
): PageLinkQueueStore {
  return createStore<PageLinkQueueState>()((set, get) => ({
    adds: {},
    removals: {},

    fatherChanged(id, oldFatherId, newFatherId) {
      if (oldFatherId === newFatherId) return;
      const { adds, removals } = get();
      set({ removals: withId(removals, oldFatherId, id), adds: withId(adds, newFatherId, id) });
    },

    addsFor: (fatherId) => [
      ...new Set([...(get().adds[fatherId] ?? []), ...acrossApps.queuedChildBlocksFor(fatherId)]),
    ],
    removalsFor: (fatherId) => [...(get().removals[fatherId] ?? [])],

    appended(fatherId, shownIds) {
      set({ adds: withoutIds(get().adds, fatherId, shownIds) });
      acrossApps.markChildBlocksAdded(fatherId, shownIds);
    },
    removed: (fatherId, removedIds) => set({ removals: withoutIds(get().removals, fatherId, removedIds) }),
  }));
}

function withId(owed: IdsByFather, fatherId: string | null, id: string): IdsByFather {
  return fatherId === null ? owed : { ...owed, [fatherId]: [...new Set([...(owed[fatherId] ?? []), id])] };
}

function withoutIds(owed: IdsByFather, fatherId: string, done: readonly string[]): IdsByFather {
  const ids = owed[fatherId];
  return ids ? { ...owed, [fatherId]: ids.filter((id) => !done.includes(id)) } : owed;
}
