import { createMessageHistory, type MessageHistory } from '@velmora/sync/conversation/message-history';
import { subscribeConversationMessages } from '@velmora/sync/conversation/message-reads';
import { CONVERSATION_MESSAGE_TABLES } from '@velmora/sync/local-chat-store/chat-tables';
import type { ChatEnvironment } from '../../chat/chat-environment';
import { createLocalMessageStore, type LocalMessageStore } from '../../chat/local-message-store';
import type { ConversationChatStore } from '../chat/conversation-chat-store';

export type ConversationMessageStore = LocalMessageStore;

export function createConversationMessageStore(
  { currentUser }: Pick<ChatEnvironment, 'currentUser'>,
  chat: ConversationChatStore,
): ConversationMessageStore {
  // All reads between opening and closing a conversation have the same signal, and reuse the messages that were read
  // before.
  const historyOfOpening = new WeakMap<AbortSignal, MessageHistory>();

  return createLocalMessageStore(chat, {
    label: 'useMessages',
    tables: CONVERSATION_MESSAGE_TABLES,
    subscribe: subscribeConversationMessages,
    read(queries, conversationId, options) {
      const history =
        historyOfOpening.get(options.signal) ?? createMessageHistory(conversationId, currentUser.id);
      historyOfOpening.set(options.signal, history);
      return history.read(queries, options);
    },
  });
}
