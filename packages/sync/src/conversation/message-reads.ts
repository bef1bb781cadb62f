import type { Message } from '@velmora/core/conversation/message';
import type { ChatQueryBuilder } from '../local-chat-store/local-chat-reader';
import {
  subscribeStreams,
  WHILE_OPEN,
  type StreamSource,
  type StreamSubscription,
} from '../local-chat-store/stream-subscription';
import { hydrateMessages } from './message-details';
import { chatMessagesFor, createMessageHistory } from './message-history';

/**
 * Returns a conversation's top-level messages, oldest first. A screen that reads them again at each change should use
 * `createMessageHistory` instead.
 */
export function readConversationMessages(
  queries: ChatQueryBuilder,
  conversationId: string,
  personId: string,
): Promise<readonly Message[]> {
  return createMessageHistory(conversationId, chatMessagesFor(personId)).read(queries);
}

export async function queryMessageById(
  queries: ChatQueryBuilder,
  id: string,
  personId: string,
): Promise<Message | null> {
  const row = await queries
    .selectFrom('chatMessages')
    .selectAll()
    .where('id', '=', id)
    .where('deletedAt', 'is', null)
    .executeTakeFirst();
  if (!row) return null;
  const [message] = await hydrateMessages(queries, row.conversationId ?? '', [row], personId);
  return message ?? null;
}

/** Returns the replies, oldest first. */
export async function queryThreadReplies(
  queries: ChatQueryBuilder,
  parentId: string,
  personId: string,
): Promise<Message[]> {
  const rows = await queries
    .selectFrom('chatMessages')
    .selectAll()
    .where('parentId', '=', parentId)
    .where('deletedAt', 'is', null)
    .orderBy('createdAt')
    .orderBy('id')
    .execute();
  return hydrateMessages(queries, rows[0]?.conversationId ?? '', rows, personId);
}

export const subscribeConversationMessages = (
  database: StreamSource,
  conversation_id: string,
): Promise<StreamSubscription> =>
  subscribeStreams(database, ['conversation_messages', 'message_reactions'], { conversation_id }, WHILE_OPEN);
