import { createStore, type StoreApi } from 'zustand/vanilla';

export interface EdgeCrossings {
  /** The ids of the lines that cross a card. */
  crossing: ReadonlySet<string>;
  setCrossing(edgeId: string, crosses: boolean): void;
}

export type EdgeCrossingsStore = StoreApi<EdgeCrossings>;

/**
 * The lines for which there is no way around the cards. The canvas shows such a line above the cards while the pointer
 * is on it.
 */
export const createEdgeCrossings = (): EdgeCrossingsStore =>
  createStore<EdgeCrossings>((set, get) => ({
    crossing: new Set(),
    setCrossing(edgeId, crosses) {
      const { crossing } = get();
      if (crossing.has(edgeId) === crosses) return;
      set({
        crossing: new Set(crosses ? [...crossing, edgeId] : [...crossing].filter((id) => id !== edgeId)),
      });
    },
  }));
