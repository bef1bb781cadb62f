import {
  type ChatAddress,
  leaveMissingConversation,
} from '@velmora/core/ai-agent/conversation/ai-conversation-list';
import { CONVERSATION_NOT_FOUND } from '@velmora/core/conversation/conversation-not-found';
import type { AiChatStores } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import type { AiChatEntry } from '@velmora/hooks/ai-agent/chat/entry/ai-chat-entry';
import { followAddressedConversation } from '@velmora/hooks/ai-agent/chat/entry/follow-addressed-conversation';
import { followAwaitedConversationOnline } from '@velmora/hooks/ai-agent/chat/entry/follow-awaited-conversation';
import {
  type AiChatPage,
  type GoToConversation,
  useAiChatApp,
} from '@velmora/hooks/ai-agent/chat/page/ai-chat-app';
import type { AiChatStore } from '@velmora/hooks/ai-agent/chat/store/ai-chat-state';
import type { Holder } from '@velmora/hooks/shared/hold-value';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { useUndoneMoves } from '../../address/use-address-writer';
import { useRefusalToast } from '../../toast/use-refusal-toast';
import { useAiChatPage } from './use-ai-chat-page';

type Stores = Pick<AiChatStores, 'parts' | 'chat' | 'list'>;

/**
 * Keeps the address and the open conversation in step. While `entry` is null, the conversation in the address is still
 * being looked up, and the address is only read. When one side has followed the other, both agree, so that no further
 * change follows.
 */
export function useAiChatAddress(
  stores: Stores,
  entry: AiChatEntry,
  goToConversation: (conversationId: string | null) => void,
): void {
  const page = useAiChatPage();
  const [enteredOn] = useState(page?.conversationId ?? null);
  const shown = useLatest({ page, go: useAiChatApp().addressing.useGo() });
  const showRefusal = useRefusalToast();
  const [address] = useState(() => missingConversationSteps(shown, showRefusal));

  useListIfEntryIsMissing(stores.chat, entry, enteredOn, address);
  useListIfAwaitedIsMissing(stores, address);
  useOpenConversationAddress(stores.chat, entry, enteredOn, page, goToConversation);
  useAddressedConversation(stores, entry, page, address);
}

function missingConversationSteps(
  shown: Holder<{ page: AiChatPage | null; go: GoToConversation }>,
  showRefusal: (words: string) => void,
): ChatAddress {
  return {
    stillNames: (id) => shown.read().page?.conversationId === id,
    goToList() {
      shown.read().go(null, { replace: true });
      showRefusal(CONVERSATION_NOT_FOUND);
    },
  };
}

function useListIfEntryIsMissing(
  chat: AiChatStore,
  entry: AiChatEntry,
  enteredOn: string | null,
  address: ChatAddress,
) {
  useEffect(() => {
    // If the person has opened another conversation meanwhile, its address is written instead.
    if (enteredOn !== null && !chat.getState().activeConversation)
      leaveMissingConversation(entry, enteredOn, address);
  }, [chat, entry, enteredOn, address]);
}

/**
 * Opens the list once the device is online again and the conversation in the address turns out not to exist. It listens
 * from the first render, because the connection may return just as the lookup ends.
 */
function useListIfAwaitedIsMissing({ parts, chat, list }: Stores, address: ChatAddress) {
  useEffect(
    () =>
      followAwaitedConversationOnline(parts, chat, list, (outcome, id) =>
        leaveMissingConversation(outcome, id, address),
      ),
    [parts, chat, list, address],
  );
}

function useOpenConversationAddress(
  chat: AiChatStore,
  entry: AiChatEntry,
  enteredOn: string | null,
  page: AiChatPage | null,
  goToConversation: (conversationId: string | null) => void,
) {
  const hasEnded = entry !== null;
  const goTo = useEffectEvent(goToConversation);
  const catchUp = useEffectEvent(() => {
    const openId = chat.getState().activeConversation?.id;
    if (openId && openId !== enteredOn && page?.showsChat && page.conversationId === enteredOn)
      goToConversation(openId);
  });

  useEffect(() => {
    if (!hasEnded) return undefined;
    catchUp();
    return chat.subscribe(({ activeConversation: open, isDraft, awaitingConnection }, before) => {
      if (open?.id === before.activeConversation?.id) return;
      if (open) goTo(open.id);
      // The code that starts a draft also writes the address. While a conversation is looked up, the address must keep
      // naming it.
      else if (!isDraft && awaitingConnection === null) goTo(null);
    });
  }, [chat, hasEnded]);
}

function useAddressedConversation(
  { parts, chat, list }: Stores,
  entry: AiChatEntry,
  page: AiChatPage | null,
  address: ChatAddress,
) {
  // If the address changed and came back before a render, the chat may show the conversation of the other address. So
  // the address is then followed again.
  const undoneMoves = useUndoneMoves();
  const followed = useRef({ id: page?.conversationId ?? null, undoneMoves });
  const id = entry === null ? undefined : page?.conversationId;
  const showsChat = page?.showsChat;

  // This runs before the browser paints, because the person may type at once, and the text belongs to what the address
  // names.
  useLayoutEffect(() => {
    const isFollowed = id === followed.current.id && undoneMoves === followed.current.undoneMoves;
    if (id === undefined || isFollowed) return undefined;
    followed.current = { id, undoneMoves };
    if (!showsChat) return undefined;

    let isAddressed = true;
    const follow = async () => {
      const outcome = await followAddressedConversation(parts, chat, list, id, () => isAddressed);
      if (isAddressed && id !== null) leaveMissingConversation(outcome, id, address);
    };
    void follow();
    return () => {
      isAddressed = false;
    };
  }, [parts, chat, list, id, undoneMoves, showsChat, address]);
}
