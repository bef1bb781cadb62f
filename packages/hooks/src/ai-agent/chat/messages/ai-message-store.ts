import { mergeConversationRows } from '@velmora/core/conversation/list/merge-conversation-rows';
import type { Message } from '@velmora/core/conversation/message';
import { readAiMessages, subscribeAiConversationMessages } from '@velmora/sync/ai-agent/ai-message-reads';
import { AI_MESSAGE_TABLES } from '@velmora/sync/local-chat-store/chat-tables';
import { createLocalMessageStore, type LocalMessageStore } from '../../../chat/local-message-store';
import type { AiChatEnvironment } from '../ai-chat-environment';
import type { AiChatStore } from '../store/ai-chat-state';

export function createAiMessageStore(
  { currentUser }: Pick<AiChatEnvironment, 'currentUser'>,
  chat: AiChatStore,
): LocalMessageStore {
  let lastRead: readonly Message[] = [];

  return createLocalMessageStore(chat, {
    label: 'useAiMessages',
    tables: AI_MESSAGE_TABLES,
    subscribe: subscribeAiConversationMessages,
    async read(queries, conversationId, { signal }) {
      const rows = await readAiMessages(queries, conversationId, currentUser);
      signal.throwIfAborted();
      // Messages that have not changed keep their object, so that they are not drawn again.
      lastRead = mergeConversationRows(lastRead, rows) ?? lastRead;
      return lastRead;
    },
  });
}
