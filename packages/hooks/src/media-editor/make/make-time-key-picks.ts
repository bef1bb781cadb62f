import { createStore, type StoreApi } from 'zustand/vanilla';

export interface MakeTimeKeyPicks {
  /** By the id of the card. A card without one pays in points. */
  picks: Readonly<Record<string, { modelId: string; keyId: string }>>;
  /** Null is the choice of points. */
  pick(cardId: string, modelId: string, keyId: string | null): void;
  /** A key is picked anew for each model. */
  followModel(cardId: string, modelId: string): void;
}

export type MakeTimeKeyPickStore = StoreApi<MakeTimeKeyPicks>;

/** The keys that pay for the makes of the cards, kept nowhere but on this page. */
export function createMakeTimeKeyPicks(): MakeTimeKeyPickStore {
  return createStore<MakeTimeKeyPicks>()((set, get) => ({
    picks: {},
    pick(cardId, modelId, keyId) {
      const { [cardId]: _former, ...others } = get().picks;
      set({ picks: keyId === null ? others : { ...others, [cardId]: { modelId, keyId } } });
    },
    followModel(cardId, modelId) {
      const held = get().picks[cardId];
      if (held && held.modelId !== modelId) get().pick(cardId, modelId, null);
    },
  }));
}
