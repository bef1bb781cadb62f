import { DRAFT_CONVERSATION_ID } from '@velmora/core/ai-agent/conversation/ai-conversation';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { readConversationOfAiMessage } from '@velmora/sync/ai-agent/ai-conversation-reads';
import type { AiChatState, AiChatStore } from '../store/ai-chat-state';
import { createdConversationOpening } from '../store/conversation-slice';

/**
 * Opens the conversation that a first message has begun although its response was lost. Its draft must still be on
 * screen, as it was when the message was sent.
 */
export async function openStartedConversation(
  chat: AiChatStore,
  messageId: string,
  atSend: Pick<AiChatState, 'draftBox' | 'draftsBegun'>,
): Promise<void> {
  const conversation = await readStarted(chat, messageId);
  if (!conversation) return;

  chat.setState((state) => {
    const isSameDraft = state.draftBox === atSend.draftBox && state.draftsBegun === atSend.draftsBegun;
    if (!isSameDraft || state.sending || state.lookedFor !== null) return {};
    return {
      overlay: state.overlay.map((message) =>
        message.conversation_id === DRAFT_CONVERSATION_ID
          ? { ...message, conversation_id: conversation.id }
          : message,
      ),
      ...createdConversationOpening(conversation, state),
    };
  });
}

async function readStarted(chat: AiChatStore, messageId: string): Promise<Conversation | null> {
  try {
    const reader = chat.getState().localChatStore();
    return reader && (await readConversationOfAiMessage(reader.queryBuilder(), messageId));
  } catch (error) {
    console.warn('[ai-app] a conversation could not be read on the device:', error);
    return null;
  }
}
