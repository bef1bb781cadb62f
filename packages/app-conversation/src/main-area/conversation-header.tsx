/*
 * Connects the shared chat header to the open conversation: its star and archive buttons, the
 * customer panel, the message search and the channel dialog. The dialog that is open is kept here
 * together with the id of its conversation. A search hit is masked if its sender is blocked, and a
 * press on it scrolls to the message or opens the thread that contains it.
 */
import { ChatHeader } from '@velmora/app-shared/conversation/header/chat-header';
import type { ScrollToMessageOptions } from '@velmora/app-shared/conversation/list/use-message-scroll';
import { SearchMessagesModal } from '@velmora/app-shared/conversation/search/search-messages-modal';
import { isHiddenByBlock } from '@velmora/core/conversation/blocks/person-block-rules';
import { BLOCKED_LINE_WORDS } from '@velmora/core/conversation/blocks/person-block-words';
import type { Conversation } from '@velmora/core/conversation/conversation';
import type { Message } from '@velmora/core/conversation/message';
import { isConversationAdmin, isGroupChat } from '@velmora/core/conversation/participants';
import { searchConversationMessages } from '@velmora/core/conversation/requests/message-requests';
import { atPress } from '@velmora/core/web/press/at-press';
import {
  toggleOpenConversationArchive,
  toggleOpenConversationStar,
} from '@velmora/hooks/conversation/flows/open-conversation-toggles';
import { useConversationChatStores } from '@velmora/hooks/conversation/visit/conversation-chat-context';
import { THREAD, startWritingIn } from '@velmora/hooks/shared/open-to-write';
import { useState } from 'react';
import { EditChannelModal } from '../channel/edit-channel-modal';

export interface ConversationHeaderProps {
  conversation: Conversation;
  showCustomerPanel: boolean;
  onToggleCustomerPanel: () => void;
  onOpenMobileSidebar: () => void;
  onScrollToMessage: (messageId: string, options?: ScrollToMessageOptions) => void;
}

export function ConversationHeader({
  conversation,
  showCustomerPanel,
  onToggleCustomerPanel,
  onOpenMobileSidebar,
  onScrollToMessage,
}: ConversationHeaderProps) {
  const { parts, chat, thread, blocks } = useConversationChatStores();
  const { http, agents, currentUser } = parts;

  // A dialog belongs to the conversation for which it was opened. A notification or Back may open another one behind
  // it.
  const [dialog, setDialog] = useState<{ name: 'search' | 'edit-channel'; conversationId: string } | null>(
    null,
  );
  // Setting state while rendering makes React render again at once, before the dialog is drawn for
  // the wrong conversation. With a dialog of conversation A and B now open, the first pass sets
  // null, and the second finds no dialog and goes on, so this does not loop.
  if (dialog && dialog.conversationId !== conversation.id) setDialog(null);
  const closeDialog = () => setDialog(null);

  // The blocks are read at the time of the search. A hidden hit is copied with other words and the
  // original is left alone; its id and parent_id stay, so a press on it still finds the message.
  function withoutBlockedWords(hit: Message): Message {
    const { blockedIds, revealedIds } = blocks.getState();
    return isHiddenByBlock(hit, blockedIds, revealedIds) ? { ...hit, content: BLOCKED_LINE_WORDS } : hit;
  }

  function showHit({ id, parent_id }: Message): void {
    // A message without a parent is in the list itself, so scrolling to it is enough.
    if (!parent_id) return onScrollToMessage(id);
    // A reply is only visible in its thread. The list scrolls without an animation, because the panel's movement would
    // interrupt it.
    onScrollToMessage(parent_id, { opening: true });
    // The press is taken before the thread loads. The cursor moves into the thread only if the
    // user is still waiting for it, and not if they have gone on to something else meanwhile.
    const press = atPress();
    void thread
      .getState()
      .openThreadById(conversation.id, parent_id)
      .then(() => press.ifStillWaiting(() => startWritingIn(THREAD)));
  }

  // The header is shared with chats that have an AI agent, so the draft flag and the selected
  // agent are fixed to false and null here. What concerns people and customers goes in as
  // peopleChat.
  return (
    <>
      <ChatHeader
        conversation={conversation}
        isDraftAi={false}
        selectedAgent={null}
        agents={agents}
        currentUserId={currentUser.id}
        onOpenMobileSidebar={onOpenMobileSidebar}
        onSearch={() => setDialog({ name: 'search', conversationId: conversation.id })}
        onToggleStar={() => void toggleOpenConversationStar(parts, chat)}
        onToggleArchive={() => void toggleOpenConversationArchive(parts, chat)}
        peopleChat={{
          isGroupChat: isGroupChat(conversation),
          isCurrentUserAdmin: isConversationAdmin(conversation, currentUser.id),
          showCustomerPanel,
          onToggleCustomerPanel,
          // The id is stored with the name, so the check above can close the dialog when another
          // conversation takes this one's place.
          onOpenEditChannel: () => setDialog({ name: 'edit-channel', conversationId: conversation.id }),
        }}
      />
      {dialog?.name === 'search' && (
        <SearchMessagesModal
          conversationId={conversation.id}
          senderContext={{ isDraftAIConversation: false, activeConversation: conversation, agents }}
          search={async (words, conversationId) =>
            (await searchConversationMessages(http, conversationId, words)).map(withoutBlockedWords)
          }
          onSelect={showHit}
          onClose={closeDialog}
        />
      )}
      {dialog?.name === 'edit-channel' && (
        <EditChannelModal conversation={conversation} onClose={closeDialog} />
      )}
    </>
  );
}
