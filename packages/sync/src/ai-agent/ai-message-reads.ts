import { MESSAGE_TYPES, type Message } from '@velmora/core/conversation/message';
import { USER_PARTICIPANT_TYPE } from '@velmora/core/conversation/sender-types';
import { knownValueOf } from '@velmora/core/value/known-value-of';
import { mapChatMessageRow, type ChatMessageRow } from '../conversation/chat-message-row';
import type { ChatQueryBuilder } from '../local-chat-store/local-chat-reader';
import { isUnset } from '../local-chat-store/sql-conditions';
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

/** Returns the messages, oldest first. Leaves out those that were removed when the person asked again. */
export async function readAiMessages(
  queries: ChatQueryBuilder,
  conversationId: string,
  creator: AiConversationCreator,
): Promise<Message[]> {
  const rows = await queries
    .selectFrom('aiMessages')
    .selectAll()
    .where('conversationId', '=', conversationId)
    .where(isUnset('deletedAt'))
    .orderBy('createdAt')
    .orderBy('id')
    .execute();
  return hydrateAiMessages(rows, creator);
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
