import type { HttpClient } from '@velmora/core/http/http-client';
import type { AiChatState } from '../store/ai-chat-state';

/**
 * Keeps two windows from cutting each other's answers, because the site ends an answer when the next question arrives.
 * A window holds the web lock of a conversation from its question until the reply has ended.
 */
export function aiAnswerIn({ locks }: Pick<HttpClient, 'locks'>, conversationId: string) {
  const lock = `velmora-ai-reply ${conversationId}`;
  return {
    /** For what the person may ask at any time, as by 重新產生. Keeps the other windows from asking until `ended`. */
    begin: (ended: Promise<unknown>) => void locks?.run(lock, () => ended),

    /** Like `begin`, but resolves to false if another window has been first. */
    beginIfFirst: async (ended: Promise<unknown>) => (await locks?.runIfFree(lock, () => ended)) ?? true,
  };
}

/**
 * Whether the AI answers in the open conversation. The rows still say so seconds after this window has received the
 * whole reply.
 */
export function isAnsweringOnScreen(state: AiChatState): boolean {
  const { aiProcessing, activeConversation, streamingConversationIds, overlay } = state;
  const id = activeConversation?.id;
  if (!aiProcessing || id === undefined) return aiProcessing;
  const last = overlay.findLast((message) => message.conversation_id === id);
  return streamingConversationIds.includes(id) || !last || last.failed === true || last.isCut === true;
}
