import { sameIds } from '@velmora/core/conversation/channel-editing';
import type { Conversation } from '@velmora/core/conversation/conversation';
import {
  conversationManagerIds,
  withManagerToggled,
} from '@velmora/core/conversation/list/customer-managers';
import { updateConversationManagers } from '@velmora/core/conversation/requests/customer-requests';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { CustomerStoreParts } from './customer-store-parts';

export interface CustomerManagersState {
  conversation: Conversation | null;
  /** During a save, these are the managers that are being saved. */
  selectedIds: readonly string[];
  saving: boolean;
  /** Must be called when another conversation is opened, and when the open one has changed. */
  follow(conversation: Conversation | null): void;
  /**
   * Selects or deselects a manager and saves at once. If that fails, the managers of the conversation are selected
   * again.
   */
  toggle(userId: string): Promise<void>;
}

export type CustomerManagersStore = StoreApi<CustomerManagersState>;

export function createCustomerManagersStore({
  http,
  applyUpdatedConversation,
}: CustomerStoreParts): CustomerManagersStore {
  const idsBeingSaved = new Set<string>();

  return createStore<CustomerManagersState>()((set, get) => ({
    conversation: null,
    selectedIds: [],
    saving: false,

    follow(conversation) {
      const followed = get().conversation;
      const managerIds = conversationManagerIds(conversation);
      const keepsSelection =
        followed?.id === conversation?.id && sameIds(conversationManagerIds(followed), managerIds);
      set({
        conversation,
        selectedIds: keepsSelection ? get().selectedIds : managerIds,
        saving: conversation !== null && idsBeingSaved.has(conversation.id),
      });
    },

    async toggle(userId) {
      const { conversation, saving } = get();
      if (!conversation || saving) return;
      const { id } = conversation;
      const before = get().selectedIds;
      const changed = withManagerToggled(before, userId);
      idsBeingSaved.add(id);
      set({ selectedIds: changed, saving: true });

      const saved = await updateConversationManagers(http, id, { before, changed });
      idsBeingSaved.delete(id);
      const followed = get().conversation;
      // The conversation may have got other managers during the save.
      if (followed?.id === id)
        set(saved ? { saving: false } : { saving: false, selectedIds: conversationManagerIds(followed) });
      if (saved) applyUpdatedConversation(saved);
    },
  }));
}
