/*
 * Sets up the local message store for conversations by handing it the tables, the subscription and
 * the history read, and leaves the reading and the state to `createLocalMessageStore`. The chat
 * store is passed on as it is, and of the current user only the id is used.
 */
import { chatMessagesFor } from '@velmora/sync/conversation/message-history';
import { subscribeConversationMessages } from '@velmora/sync/conversation/message-reads';
import { CONVERSATION_MESSAGE_TABLES } from '@velmora/sync/local-chat-store/chat-tables';
import type { ChatParts } from '../../chat/chat-parts';
import { createLocalMessageStore, type LocalMessageStore } from '../../chat/local-message-store';
import { readOpenHistory } from '../../chat/read-open-history';
import type { ConversationChatStore } from '../chat/conversation-chat-store';

export type ConversationMessageStore = LocalMessageStore;

export const createConversationMessageStore = (
  { currentUser }: Pick<ChatParts, 'currentUser'>,
  chat: ConversationChatStore,
): ConversationMessageStore =>
  createLocalMessageStore(chat, {
    label: 'useMessages',
    tables: CONVERSATION_MESSAGE_TABLES,
    subscribe: subscribeConversationMessages,
    read: readOpenHistory(chatMessagesFor(currentUser.id)),
  });
