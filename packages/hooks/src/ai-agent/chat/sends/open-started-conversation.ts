/*
 * Looks up the conversation of a message in the local data and, if there is one, applies it to the
 * chat state. The state is only judged after the read, inside the update, because the person may
 * have moved on meanwhile.
 */
import { DRAFT_CONVERSATION_ID } from '@velmora/core/ai-agent/conversation/ai-conversation';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { readConversationOfAiMessage } from '@velmora/sync/ai-agent/ai-conversation-reads';
import { readLocally } from '../entry/find-ai-conversation';
import type { AiChatStore } from '../store/ai-chat-state';
import {
  createdConversationOpening,
  isLeftBehind,
  isStillOnDraft,
  type SentDraft,
} from '../store/conversation-slice';

/**
 * Opens a conversation that was created by its first message although the response was lost, if the draft of that
 * message is still on screen.
 */
export async function openStartedConversation(
  chat: AiChatStore,
  messageId: string,
  sent: SentDraft,
): Promise<Conversation | null> {
  const conversation = await readLocally(chat, messageId, readConversationOfAiMessage);
  if (!conversation) return null;

  // A draft that was left behind is handled first, without touching the overlay. Otherwise nothing
  // changes if the draft is gone, a message is being sent or `lookedFor` is set.
  chat.setState((state) => {
    if (isLeftBehind(state, sent) && !state.refusedBoxes.includes(sent.draftBox))
      return createdConversationOpening(conversation, state, sent);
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
  // Also returned when the state did not change, so a result does not mean that the conversation
  // was opened.
  return conversation;
}
