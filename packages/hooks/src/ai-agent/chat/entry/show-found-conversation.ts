import type { LookOutcome } from '@velmora/core/ai-agent/conversation/ai-conversation-list';
import { NEEDS_CONNECTION, type NeedsConnection } from '@velmora/core/ai-agent/needs-connection';
import type { Conversation } from '@velmora/core/conversation/conversation';
import type { AiChatStore } from '../store/ai-chat-state';

/** Opens the conversation that was found, and returns the outcome. If `wanted` is false, nothing is opened. */
export function showFoundConversation(
  chat: AiChatStore,
  conversationId: string,
  found: Conversation | NeedsConnection | null,
  { wanted }: { wanted: boolean },
): LookOutcome {
  if (found === null) {
    chat.getState().reportMissing(conversationId);
    return 'missing';
  }
  if (found === NEEDS_CONNECTION) {
    if (wanted) chat.getState().awaitConnection(conversationId);
    return 'offline';
  }
  // Not awaited: the conversation is shown at once, and only its read mark is still being saved.
  if (wanted) void chat.getState().selectConversation(found);
  return 'opened';
}
