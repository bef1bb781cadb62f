/*
 * Saves whether a conversation is public, and shows the visibility that the site answered with,
 * which may differ from the requested one.
 */
import { saveAiConversationPublic } from '@velmora/core/ai-agent/requests/ai-conversation-requests';
import { rememberOwnMark } from '../../../chat/own-marks';
import type { AiChatParts } from '../ai-chat-parts';
import type { AiChatStore } from '../store/ai-chat-state';

/** Returns what the site saved. Also updates the open conversation, because the dialog may be closed. */
export async function saveOpenConversationPublic(
  { http }: Pick<AiChatParts, 'http'>,
  chat: AiChatStore,
  conversationId: string,
  isPublic: boolean,
): Promise<boolean> {
  rememberOwnMark(chat, { id: conversationId, visibility: isPublic ? 'public' : 'private' }, 'visibility');
  const saved = await saveAiConversationPublic(http, conversationId, isPublic);
  // Read after the request, because another conversation may have been opened meanwhile. That one
  // must not get this visibility, so the ids are compared.
  const { activeConversation: open, setActiveConversation } = chat.getState();
  if (open?.id === conversationId)
    setActiveConversation({ ...open, visibility: saved ? 'public' : 'private' });
  return saved;
}
