/*
 * Ties one address follower to the life of the page. It hears of address changes from the start,
 * but follows the chat store only once `entry` is no longer null. What it could not open is
 * reported in a toast.
 */
import { useAddressMoves, useAddressWriter } from '@velmora/app-shared/address/use-address-writer';
import { useRefusalToast } from '@velmora/app-shared/toast/use-refusal-toast';
import type { ConversationPage } from '@velmora/core/conversation/address/conversation-address';
import {
  CONVERSATION_NOT_FOUND,
  CONVERSATION_NOT_READ,
} from '@velmora/core/conversation/conversation-not-found';
import type { ConversationEntry } from '@velmora/hooks/conversation/flows/open-addressed-conversation';
import type { ConversationChatStores } from '@velmora/hooks/conversation/visit/conversation-chat-context';
import { useEffect, useState } from 'react';
import { createAddressFollower, type AddressFollower } from './address-follower';

/** Keeps the address and the open conversation in step, without rendering the caller again. */
export function useConversationAddress(
  stores: ConversationChatStores,
  entry: ConversationEntry | null,
  page: ConversationPage,
): Pick<AddressFollower, 'showTab'> {
  const writer = useAddressWriter();
  const showRefusal = useRefusalToast();
  // State holds the follower because it remembers the address it has seen. It keeps the `stores`,
  // `writer` and `page` of the first render.
  const [follower] = useState(() =>
    createAddressFollower(stores, writer, page, (entry) =>
      showRefusal(entry === 'missing' ? CONVERSATION_NOT_FOUND : CONVERSATION_NOT_READ),
    ),
  );

  useAddressMoves(follower.addressMoved);
  // The address may have changed between the first render and this effect.
  useEffect(() => follower.addressMoved(), [follower]);
  // This effect must stay below the one above: `start` compares the address seen last with the
  // first one, so an early move has to be noted before. The function it returns is the cleanup.
  useEffect(() => (entry ? follower.start(entry) : undefined), [follower, entry]);
  return follower;
}
