import { createStore, type StoreApi } from 'zustand/vanilla';

export interface PaymentKeyPicks {
  /** By card id. A card without an entry pays with points. */
  picks: Readonly<Record<string, { modelId: string; keyId: string }>>;
  /** `keyId` is null for points. */
  pick(cardId: string, modelId: string, keyId: string | null): void;
  /** After the model was changed, a key must be chosen again. */
  followModel(cardId: string, modelId: string): void;
}

export type PaymentKeyPickStore = StoreApi<PaymentKeyPicks>;

/** The API keys with which the cards pay. The choice is only kept until the page is reloaded. */
export function createPaymentKeyPicks(): PaymentKeyPickStore {
  return createStore<PaymentKeyPicks>()((set, get) => ({
    picks: {},
    pick(cardId, modelId, keyId) {
      const { [cardId]: _former, ...others } = get().picks;
      set({ picks: keyId === null ? others : { ...others, [cardId]: { modelId, keyId } } });
    },
    followModel(cardId, modelId) {
      const current = get().picks[cardId];
      if (current && current.modelId !== modelId) get().pick(cardId, modelId, null);
    },
  }));
}
