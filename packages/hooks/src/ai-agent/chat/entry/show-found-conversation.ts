import type { LookOutcome } from '@velmora/core/ai-agent/conversation/ai-conversation-list';
import { NEEDS_CONNECTION, type NeedsConnection } from '@velmora/core/ai-agent/needs-connection';
import type { Conversation } from '@velmora/core/conversation/conversation';
import type { AiChatStore } from '../store/ai-chat-state';

/** Shows what a look has found, and returns its outcome. With `wanted` false the chat is left as it is. */
export function showFoundConversation(
  chat: AiChatStore,
  conversationId: string,
  found: Conversation | NeedsConnection | null,
  { wanted }: { wanted: boolean },
): LookOutcome {
  if (found === null) return 'missing';
  if (found === NEEDS_CONNECTION) {
    if (wanted) chat.getState().awaitConnection(conversationId);
    return 'offline';
  }
  // The conversation is on screen at once. Only its read mark is on its way, and nothing needs to wait for that.
  if (wanted) void chat.getState().selectConversation(found);
  return 'opened';
}
