/*
 * Ties the stores for a customer's managers and profile refresh to the component that shows them.
 * Both hooks share one routine: it creates the store once, passes on each change of the followed
 * value, and follows null when the component goes away.
 */
import type { Conversation } from '@velmora/core/conversation/conversation';
import { useLayoutEffect, useState } from 'react';
import { useConversationChatStores } from '../visit/conversation-chat-context';
import { createCustomerManagersStore, type CustomerManagersStore } from './customer-managers-store';
import {
  createCustomerProfileRefreshStore,
  type CustomerProfileRefreshStore,
} from './customer-profile-refresh-store';
import type { CustomerStoreParts } from './customer-store-parts';

export function useCustomerManagersStore(conversation: Conversation | null): CustomerManagersStore {
  return useFollowingStore(createCustomerManagersStore, conversation);
}

export function useCustomerProfileRefreshStore(conversationId: string | null): CustomerProfileRefreshStore {
  return useFollowingStore(createCustomerProfileRefreshStore, conversationId);
}

/** Creates a store when the component is mounted. It has the value of `followed` already at the first render. */
function useFollowingStore<
  Followed,
  Store extends { getState(): { follow(followed: Followed | null): void } },
>(create: (parts: CustomerStoreParts) => Store, followed: Followed): Store {
  const { parts, chat } = useConversationChatStores();
  const [store] = useState(() => {
    const made = create({
      http: parts.http,
      applyUpdatedConversation: chat.getState().applyUpdatedConversation,
    });
    // The effects run only after the first render, which would otherwise show an empty store.
    made.getState().follow(followed);
    return made;
  });
  // A layout effect runs before the browser paints, so the previous customer's state is not seen
  // under the new one. At mount it repeats the call above, which changes nothing for an equal
  // value.
  useLayoutEffect(() => store.getState().follow(followed), [store, followed]);
  // This is an effect of its own because its cleanup must not run when only `followed` changes.
  // Following null in between would drop the selection of managers during a save, or the failure
  // of a refresh.
  useLayoutEffect(() => () => store.getState().follow(null), [store]);
  return store;
}
