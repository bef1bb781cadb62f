import { DRAFT_CONVERSATION_ID } from '@velmora/core/ai-agent/conversation/ai-conversation';
import { readConversationOfAiMessage } from '@velmora/sync/ai-agent/ai-conversation-reads';
import { readLocally } from '../entry/find-ai-conversation';
import type { AiChatStore } from '../store/ai-chat-state';
import { createdConversationOpening, isStillOnDraft, type SentDraft } from '../store/conversation-slice';

/**
 * Opens the conversation that a first message has begun although its response was lost. Its draft must still be on
 * screen, as it was when the message was sent.
 */
export async function openStartedConversation(
  chat: AiChatStore,
  messageId: string,
  sent: SentDraft,
): Promise<void> {
  const conversation = await readLocally(chat, messageId, readConversationOfAiMessage);
  if (!conversation) return;

  chat.setState((state) => {
    if (!isStillOnDraft(state, sent) || state.sending || state.lookedFor !== null) return {};
    return {
      overlay: state.overlay.map((message) =>
        message.conversation_id === DRAFT_CONVERSATION_ID
          ? { ...message, conversation_id: conversation.id }
          : message,
      ),
      ...createdConversationOpening(conversation, state, sent),
    };
  });
}
