/*
 * Connects the local message store to the AI chat: it follows the open conversation of `chat` and
 * reads its messages from the AI tables as the current user.
 */
import { aiMessagesFor, subscribeAiConversationMessages } from '@velmora/sync/ai-agent/ai-message-reads';
import { AI_MESSAGE_TABLES } from '@velmora/sync/local-chat-store/chat-tables';
import { createLocalMessageStore, type LocalMessageStore } from '../../../chat/local-message-store';
import { readOpenHistory } from '../../../chat/read-open-history';
import type { AiChatParts } from '../ai-chat-parts';
import type { AiChatStore } from '../store/ai-chat-state';

export function createAiMessageStore(
  { currentUser }: Pick<AiChatParts, 'currentUser'>,
  chat: AiChatStore,
): LocalMessageStore {
  // Created once for the store, not for each read, so all reads go through the same history
  // reader.
  const read = readOpenHistory(aiMessagesFor(currentUser));
  return createLocalMessageStore(chat, {
    label: 'useAiMessages',
    tables: AI_MESSAGE_TABLES,
    subscribe: subscribeAiConversationMessages,
    // The newest messages are not shown before the rest, because the screen needs the whole conversation.
    read: (queries, conversationId, { signal }) =>
      read(queries, conversationId, { signal, onRecent: () => {} }),
  });
}
