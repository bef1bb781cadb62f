import { MESSAGE_TYPES, type Message } from '@velmora/core/conversation/message';
import { USER_PARTICIPANT_TYPE } from '@velmora/core/conversation/sender-types';
import { knownValueOf } from '@velmora/core/value/known-value-of';
import { mapChatMessageRow, type ChatMessageRow } from '../conversation/chat-message-row';
import { createMessageHistory, type MessageKind } from '../conversation/message-history';
import type { ChatQueryBuilder } from '../local-chat-store/local-chat-reader';
import {
  subscribeStreams,
  WHILE_OPEN,
  type StreamSource,
  type StreamSubscription,
} from '../local-chat-store/stream-subscription';

export type AiMessageRow = Omit<ChatMessageRow, 'parentId'>;

/** The person who reads. An AI Conversation is only synced to its creator. */
export interface AiConversationCreator {
  id: string;
  name: string;
  avatarUrl?: string | null;
}

export const aiMessagesFor = (creator: AiConversationCreator): MessageKind => ({
  table: 'aiMessages',
  mapRow: (row) => hydrateAiMessages([row], creator)[0]!,
});

/**
 * Returns the messages, oldest first. Leaves out those that were removed when the person asked again. A screen that reads
 * them again at each change should use `createMessageHistory` instead.
 */
export function readAiMessages(
  queries: ChatQueryBuilder,
  conversationId: string,
  creator: AiConversationCreator,
): Promise<readonly Message[]> {
  return createMessageHistory(conversationId, aiMessagesFor(creator)).read(queries);
}

export const subscribeAiConversationMessages = (
  database: StreamSource,
  conversation_id: string,
): Promise<StreamSubscription> =>
  subscribeStreams(database, ['ai_conversation_messages'], { conversation_id }, WHILE_OPEN);

export function hydrateAiMessages(
  rows: readonly AiMessageRow[],
  { id, name, avatarUrl }: AiConversationCreator,
): Message[] {
  const sender = { id, type: USER_PARTICIPANT_TYPE, name, avatarUrl };
  return rows.map((row) => {
    const isOwn = row.senderType === USER_PARTICIPANT_TYPE && row.senderId === id;
    return { ...mapAiMessageRow(row), ...(isOwn && { sender }) };
  });
}

export function mapAiMessageRow(row: AiMessageRow): Message {
  return mapChatMessageRow({ ...row, parentId: null, type: knownValueOf(row.type, MESSAGE_TYPES) });
}
