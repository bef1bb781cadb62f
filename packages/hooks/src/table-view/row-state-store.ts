import type { RowState } from '@velmora/core/custom-table/row-filter/row-state';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface RowStates {
  picked: RowState;
  /** The one that the rows on screen belong to. */
  shown: RowState;
  /** Returns whether the pick changed. */
  pick(next: RowState): boolean;
  /** The rows on screen are now those that were read for `asked`. */
  answered(asked: RowState): void;
  /** A read failed. Returns whether the rows on screen belong to another Row State, and so have to go. */
  failed(asked: RowState): boolean;
}

export type RowStateStore = StoreApi<RowStates>;

/** Which of a table's rows a page shows, for one visit: 一般, 封存 or 垃圾桶. */
export const createRowStateStore = (): RowStateStore =>
  createStore<RowStates>((set, get) => ({
    picked: 'rows',
    shown: 'rows',
    pick(next) {
      if (next === get().picked) return false;
      set({ picked: next });
      return true;
    },
    answered(asked) {
      if (asked !== get().shown) set({ shown: asked });
    },
    failed: (asked) => asked !== get().shown,
  }));

export const usePickedRowState = (store: RowStateStore): RowState => useStore(store, ({ picked }) => picked);
export const useShownRowState = (store: RowStateStore): RowState => useStore(store, ({ shown }) => shown);
