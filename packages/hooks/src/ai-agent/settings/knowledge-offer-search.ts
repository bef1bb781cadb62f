/*
 * Keeps the typed query and the offered pages in a store, and searches after a pause in the typing
 * or at once. Both ways end in `search`, where a gate lets only the newest request change the
 * result. Typing and disposing also move the gate on, so a response to older text is dropped even
 * before the next request is sent.
 */
import type { KnowledgeOffer } from '@velmora/core/ai-agent/settings/knowledge/knowledge-pages';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import type { Timers } from '@velmora/core/time/timers';
import { createTypingPause } from '@velmora/core/workspace/typing-pause';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface KnowledgeOfferSearchState extends KnowledgeOffer {
  /** The text as it was typed. */
  query: string;
  loading: boolean;
  failed: boolean;
  type(query: string): void;
  /** Searches without waiting for a pause in the typing. */
  listNow(): void;
  /** Cancels the waiting search, and ignores the response of a running one. */
  dispose(): void;
}

export type KnowledgeOfferSearch = StoreApi<KnowledgeOfferSearchState>;

/** The search of the dialog 加入文檔. */
export function createKnowledgeOfferSearch(parts: {
  read(search: string): Promise<KnowledgeOffer>;
  waitMs?: number;
  timers?: Timers;
}): KnowledgeOfferSearch {
  return createStore<KnowledgeOfferSearchState>((set, get) => {
    const gate = createLatestGate();
    const pause = createTypingPause<string>((query) => void search(query), parts);

    async function search(query: string) {
      const isNewest = gate.begin();
      set({ loading: true });
      try {
        const { pages, capped, cap } = await parts.read(query.trim());
        if (isNewest()) set({ pages, capped, cap, loading: false, failed: false });
      } catch {
        // The pages are emptied, so that those of an earlier query do not stand beside the
        // failure. `cap` keeps its last value.
        if (isNewest()) set({ pages: [], capped: false, loading: false, failed: true });
      }
    }

    return {
      query: '',
      pages: [],
      capped: false,
      cap: 0,
      loading: false,
      failed: false,
      type(query) {
        gate.begin();
        // Loading starts with the typing, not with the request. The old pages stay until the
        // search ends.
        set({ query, loading: true });
        pause.typed(query);
      },
      listNow() {
        // Otherwise the waiting pause would search for the same text a second time.
        pause.stop();
        void search(get().query);
      },
      dispose() {
        gate.begin();
        pause.stop();
      },
    };
  });
}
