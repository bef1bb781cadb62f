/*
 * Refreshes the profile of the customer whose conversation is followed, and tells whether that is
 * running or why it failed. A refresh goes on when another conversation is followed, so the
 * running ones are kept by id beside the state. Its result reaches the state only if its
 * conversation is the followed one by then.
 */
import { failedWords } from '@velmora/core/http/failure-lines';
import { CUSTOMER_REFRESH_FAILED, customerRefreshFailure } from '@velmora/core/conversation/customer';
import { refreshCustomerProfile } from '@velmora/core/conversation/requests/customer-requests';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { logError } from '@velmora/core/http/log-error';
import type { CustomerStoreParts } from './customer-store-parts';

export interface CustomerProfileRefreshState {
  conversationId: string | null;
  refreshing: boolean;
  /** Why the last refresh of this conversation has found no name. */
  failure: string | null;
  /** Must be called when another conversation is opened. */
  follow(conversationId: string | null): void;
  refresh(): Promise<void>;
}

export type CustomerProfileRefreshStore = StoreApi<CustomerProfileRefreshState>;

export function createCustomerProfileRefreshStore({
  http,
  applyUpdatedConversation,
}: CustomerStoreParts): CustomerProfileRefreshStore {
  // For example, if A is being refreshed and B is followed, B can be refreshed too. Back at A,
  // `refreshing` is true again until its response arrives.
  const idsInFlight = new Set<string | null>();

  return createStore<CustomerProfileRefreshState>()((set, get) => ({
    conversationId: null,
    refreshing: false,
    failure: null,

    follow(conversationId) {
      // Following the same conversation again must not clear its failure.
      if (conversationId === get().conversationId) return;
      set({ conversationId, refreshing: idsInFlight.has(conversationId), failure: null });
    },

    async refresh() {
      const { conversationId: id, refreshing } = get();
      if (!id || refreshing) return;
      idsInFlight.add(id);
      set({ refreshing: true, failure: null });

      const end = (failure: string | null) => {
        idsInFlight.delete(id);
        // The id is removed in any case, but a conversation that was left must not change what is
        // shown for the present one.
        if (get().conversationId === id) set({ refreshing: false, failure });
      };
      try {
        const refreshed = await refreshCustomerProfile(http, id);
        // A response can also be a failure: this is null only if the refresh has nothing to
        // report.
        end(customerRefreshFailure(refreshed));
        applyUpdatedConversation(refreshed);
      } catch (error) {
        logError('Error refreshing customer profile:', error);
        end(failedWords(error, CUSTOMER_REFRESH_FAILED));
      }
    },
  }));
}
