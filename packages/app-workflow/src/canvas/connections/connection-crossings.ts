import { createStore, type StoreApi } from 'zustand/vanilla';

export interface ConnectionCrossings {
  /** The ids of the connections that cross a card. */
  crossing: ReadonlySet<string>;
  setCrossing(connectionId: string, crosses: boolean): void;
}

export type ConnectionCrossingsStore = StoreApi<ConnectionCrossings>;

/**
 * The connections for which there is no way around the cards. The canvas shows such a connection above the cards while
 * the pointer is on it.
 */
export const createConnectionCrossings = (): ConnectionCrossingsStore =>
  createStore<ConnectionCrossings>((set, get) => ({
    crossing: new Set(),
    setCrossing(connectionId, crosses) {
      const { crossing } = get();
      if (crossing.has(connectionId) === crosses) return;
      set({
        crossing: new Set(
          crosses ? [...crossing, connectionId] : [...crossing].filter((id) => id !== connectionId),
        ),
      });
    },
  }));
