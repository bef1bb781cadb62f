import { createStore, type StoreApi } from 'zustand/vanilla';

export interface EdgeCrossings {
  /** The ids of the lines that lie over a card. */
  crossing: ReadonlySet<string>;
  tell(edgeId: string, does: boolean): void;
}

export type EdgeCrossingsStore = StoreApi<EdgeCrossings>;

/** Which lines found no way round the cards. The canvas lifts such a line over them while the pointer is on it. */
export const createEdgeCrossings = (): EdgeCrossingsStore =>
  createStore<EdgeCrossings>((set, get) => ({
    crossing: new Set(),
    tell(edgeId, does) {
      const { crossing } = get();
      if (crossing.has(edgeId) === does) return;
      set({ crossing: new Set(does ? [...crossing, edgeId] : [...crossing].filter((id) => id !== edgeId)) });
    },
  }));
