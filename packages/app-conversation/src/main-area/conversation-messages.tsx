/*
 * Connects the conversation's stores to the message list. Messages and blocks are subscribed to
 * and redraw the list; reactions and the "more" menu come from hooks that return both the
 * callbacks for the list and the elements to draw beside it. `renderInPlace` serves twice: it
 * replaces a message in the list, and it keeps the same message from being spoken.
 */
import { useMessageMoreActions } from '@velmora/app-shared/conversation/blocks/use-message-more-actions';
import { MessageList, type MessageListHandle } from '@velmora/app-shared/conversation/list/message-list';
import { useMessageReactions } from '@velmora/app-shared/conversation/reactions/use-message-reactions';
import type { Conversation } from '@velmora/core/conversation/conversation';
import type { Message } from '@velmora/core/conversation/message';
import { useConversationChatStores } from '@velmora/hooks/conversation/visit/conversation-chat-context';
import { useSpokenMessages } from '@velmora/hooks/conversation/use-spoken-messages';
import { openToWrite, THREAD } from '@velmora/hooks/shared/open-to-write';
import { useMemo, type Ref } from 'react';
import { useStore } from 'zustand';

export interface ConversationMessagesProps {
  conversation: Conversation;
  ref: Ref<MessageListHandle>;
}

/** The messages of the open conversation, with their emoji picker and dialogs. */
export function ConversationMessages({ conversation, ref }: ConversationMessagesProps) {
  const stores = useConversationChatStores();
  const { http, agents, currentUser } = stores.parts;
  const { messages, loading } = useStore(stores.messages);
  const blocks = useStore(stores.blocks);
  // The reader is fetched once per render with `getState()`, without a subscription, so changes in
  // the chat store do not redraw the list through it.
  const { openPicker, toggleReaction, picker } = useMessageReactions({
    http,
    personId: currentUser.id,
    reader: stores.chat.getState().localChatStore,
  });
  const { moreActionsOf, renderInPlace, dialogs } = useMessageMoreActions(conversation, {
    http,
    currentUserId: currentUser.id,
    blocks,
  });

  useSpokenMessages({
    messages,
    loading,
    conversationId: conversation.id,
    currentUserId: currentUser.id,
    agents,
    // Anything other than null means that something else stands in the message's place, such as
    // the line for a blocked member. Reading the message aloud would reveal it.
    isHidden: (message) => renderInPlace(message) !== null,
  });

  const { thread } = stores;
  // Keeps the same object from render to render while its four parts stay the same, so the list
  // does not get a changed prop each time. A new callback has to be added to the dependencies too,
  // or the list keeps an old one.
  const peopleChat = useMemo(
    () => ({
      onOpenThread: (message: Message) => openToWrite(() => thread.getState().openThread(message), THREAD),
      onOpenEmojiPicker: openPicker,
      onToggleReaction: toggleReaction,
      moreActionsOf,
    }),
    [thread, openPicker, toggleReaction, moreActionsOf],
  );

  return (
    <>
      <MessageList
        ref={ref}
        messages={messages}
        loading={loading}
        conversation={conversation}
        senderContext={{ isDraftAIConversation: false, activeConversation: conversation, agents }}
        onOpenPictures={stores.chat.getState().openLightbox}
        unsentPlace={conversation.id}
        renderInPlace={renderInPlace}
        peopleChat={peopleChat}
      />
      {picker}
      {dialogs}
    </>
  );
}
