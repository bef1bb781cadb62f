import type { LookOutcome } from '@velmora/core/ai-agent/conversation/ai-conversation-list';
import type { AiChatParts } from '../ai-chat-parts';
import type { AiConversationListStore } from '../list/ai-conversation-list-store';
import type { AiChatStore } from '../store/ai-chat-state';
import { findAiConversation } from './find-ai-conversation';
import { showFoundConversation } from './show-found-conversation';
import { shownChatOf, stillShows } from './shown-chat';

/**
 * Opens the conversation in the address after Back, Forward or a link. `stillAddressed` returns false once the address
 * has changed again or the person has left the app. Then nothing is opened.
 */
export async function followAddressedConversation(
  parts: AiChatParts,
  chat: AiChatStore,
  listed: AiConversationListStore,
  conversationId: string | null,
  stillAddressed = () => true,
): Promise<LookOutcome> {
  if (conversationId === null) {
    // The click that changed the address may have started a draft already.
    if (!chat.getState().isDraft) chat.getState().startDraft();
    return 'draft';
  }
  if (conversationId === chat.getState().activeConversation?.id) return 'opened';

  const before = shownChatOf(chat);
  const found =
    listed.getState().conversations.find(({ id }) => id === conversationId) ??
    (await findAiConversation(parts, chat, conversationId));
  const wanted = stillAddressed() && stillShows(chat, before);
  return showFoundConversation(chat, conversationId, found, { wanted });
}
