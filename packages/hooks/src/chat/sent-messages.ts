import { DRAFT_CONVERSATION_ID } from '@velmora/core/ai-agent/conversation/ai-conversation';
import type { Message } from '@velmora/core/conversation/message';
import type { FindSent } from '@velmora/core/conversation/requests/message-requests';
import { isSameText } from '@velmora/core/text/same-text';
import { serverTimeMs } from '@velmora/core/time/time-words';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import type { MessageTable } from '@velmora/sync/local-chat-store/wait-for-local-rows';

/** The message may have been sent later than its row was created, because the two clocks differ a little. */
const CLOCKS_DIFFER_BY_MS = 10_000;
const MOST_KEPT = 100;
const NEWEST_ROWS = 20;

interface SentMessage {
  message: Message;
  /** The id of its row, which is the `client_id` unless the site has chosen another one. */
  rowId: string;
  /** The id of the AI's reply, if it is answered by one. */
  replyId?: string;
}

interface MessageRow {
  id: string;
  conversation_id: string;
  parent_id?: string | null;
  content: string | null;
  created_at: string;
}

/** The newest messages that this page has sent, by their `client_id`. */
const sentMessages = new Map<string, SentMessage>();

/** Call this when a message is sent, and again if its response names another id. */
export function rememberSent(clientId: string, message: Message, rowId = clientId): void {
  // If a message is sent again, its row may come from the first time.
  const sent = sentMessages.get(clientId) ?? { message, rowId };
  sentMessages.set(clientId, { ...sent, rowId });
  if (sentMessages.size > MOST_KEPT) sentMessages.delete(sentMessages.keys().next().value!);
}

/**
 * The id for the reply to a message. It is the same if the message is sent again, so that a stop also ends a reply that
 * the first request has started.
 */
export function replyIdFor(clientId: string, newId: () => string): string {
  const replyId = sentMessages.get(clientId)?.replyId ?? newId();
  const sent = sentMessages.get(clientId);
  if (sent) sentMessages.set(clientId, { ...sent, replyId });
  return replyId;
}

/**
 * Looks among the synced rows for a message whose response was lost: by its `client_id`, and by its sender, words and
 * time if the site has given it another id. Each row counts for one message only, so the same words may be sent twice.
 */
export function createSentLook(
  reader: LocalChatReader | null,
  table: MessageTable,
  clientId: string,
): FindSent {
  const kept = sentMessages.get(clientId);
  return async () => {
    const database = reader?.powerSync();
    if (!database || !kept) return null;
    const { message } = kept;
    const isSent = (row: MessageRow) =>
      [...sentMessages].every(([id, other]) => id !== row.id && other.rowId !== row.id) &&
      [row.conversation_id, DRAFT_CONVERSATION_ID].includes(message.conversation_id) &&
      (row.parent_id ?? null) === (message.parent_id ?? null) &&
      isSameText(row.content, message.content) &&
      (serverTimeMs(row.created_at) ?? 0) > Date.parse(message.created_at) - CLOCKS_DIFFER_BY_MS;

    const rowId = sentMessages.get(clientId)?.rowId ?? clientId;
    const [named] = await database.getAll<MessageRow>(`SELECT * FROM ${table} WHERE id = ?`, [rowId]);
    const newest = `SELECT * FROM ${table} WHERE sender_id = ? ORDER BY created_at DESC LIMIT ${NEWEST_ROWS}`;
    const row = named ?? (await database.getAll<MessageRow>(newest, [message.sender_id])).find(isSent);
    if (!row) return null;
    rememberSent(clientId, message, row.id);
    const { id, conversation_id, created_at } = row;
    const { sender: _, ...shown } = message;
    return { ...shown, id, conversation_id, created_at };
  };
}
