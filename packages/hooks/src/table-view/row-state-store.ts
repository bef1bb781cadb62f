import type { RowState } from '@velmora/core/custom-table/row-filter/row-state';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface RowStates {
  picked: RowState;
  /** The state to which the rows on the screen belong. */
  shown: RowState;
  /** Returns whether the choice has changed. */
  pick(next: RowState): boolean;
  /** Called when the rows for `asked` were read. */
  answered(asked: RowState): void;
  /**
   * Called when a read failed. Returns whether the rows on the screen belong to another Row State, so that they must be
   * removed.
   */
  failed(asked: RowState): boolean;
}

export type RowStateStore = StoreApi<RowStates>;

/** Whether a page shows the normal rows (一般), the archived ones (封存) or the deleted ones (垃圾桶). Kept for one visit. */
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
