import { sameIds } from '@velmora/core/conversation/channel-editing';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { customerDisplayName } from '@velmora/core/conversation/customer';
import {
  conversationManagerIds,
  withManagerToggled,
} from '@velmora/core/conversation/list/customer-managers';
import { updateConversationManagers } from '@velmora/core/conversation/requests/customer-requests';
import { lateRefusalOf, SAVE_FAILED } from '@velmora/core/settings/settings-words';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { CustomerStoreParts } from './customer-store-parts';

export interface CustomerManagersState {
  conversation: Conversation | null;
  /** During a save, these are the managers that are being saved. */
  selectedIds: readonly string[];
  saving: boolean;
  /**
   * Must be called when another conversation is opened, when the open one has changed, and with null when the managers
   * are no longer shown.
   */
  follow(conversation: Conversation | null): void;
  /**
   * Selects or deselects a manager and saves at once. If that fails, the managers of the conversation are selected
   * again. If they are no longer shown by then, a toast tells it.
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
        set(saved.ok ? { saving: false } : { saving: false, selectedIds: conversationManagerIds(followed) });
      else if (!saved.ok) {
        const name = `${customerDisplayName(conversation)}的負責人`;
        pageUnsavedWork.offerTypedText('', lateRefusalOf(name, saved.refusal ?? SAVE_FAILED));
      }
      if (saved.ok) applyUpdatedConversation(saved.value);
    },
  }));
}
