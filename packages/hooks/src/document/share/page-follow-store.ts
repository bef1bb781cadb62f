import type { PagePermissionFields } from '@velmora/core/document/page-permission-reads';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface PageFollowStoreState {
  /** Whether the reader set the page to follow its parent. Null until they turn the switch. */
  chosen: boolean | null;
  fields: PagePermissionFields | null;
  setFields(fields: PagePermissionFields): void;
  choose(next: boolean, mayChange: boolean): void;
}

export type PageFollowStore = StoreApi<PageFollowStoreState>;

export const createPageFollowStore = (): PageFollowStore =>
  createStore<PageFollowStoreState>()((set) => ({
    chosen: null,
    fields: null,
    setFields: (fields) => set({ fields }),
    choose(chosen, mayChange) {
      if (mayChange) set({ chosen });
    },
  }));
