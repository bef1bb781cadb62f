/*
 * Looks up conversations and messages, decides whether a person may see them, and turns table rows
 * into the records that responses hold. A missing row, a deleted row and somebody else's row all
 * end in the same 404, so the answer does not tell them apart. A conversation's record contains
 * the record of its newest message, which is why the two conversions belong together.
 */
import type { AiConversationFields, Conversation } from '@velmora/core/conversation/conversation';
import type { Message } from '@velmora/core/conversation/message';
import { attachmentsOf } from '@velmora/core/conversation/message-attachments';
import { safeJsonParse } from '@velmora/core/conversation/metadata';
import type { SiteTables } from '../../../kit/feature';
import { found } from '../../../kit/refusal';
import type { AiConversationRow, AiMessageRow } from '../rows';

/** Ends the request with a 404 unless the person started the conversation. */
export function ownConversation(tables: SiteTables, personId: string, id: string): AiConversationRow {
  const row = tables.ai_conversations.get(id);
  // The `&&` chain ends in `row`, so `found` gets either the row itself or a falsy value. With no
  // row, `row?.creator_id` is undefined, which matches no person's id, and the chain stops before
  // `row.deleted_at` is read.
  return found(row?.creator_id === personId && !row.deleted_at && row, '找不到這段對話。');
}

/** Like `ownConversation`, except that a Super Admin may look at anybody's. */
export function viewableConversation(
  tables: SiteTables,
  person: { id: string; isSuperAdmin: boolean },
  id: string,
): AiConversationRow {
  // For a Super Admin the conversation's creator is passed on as the person, so the ownership
  // check passes while the check for deletion still applies. If the conversation does not exist,
  // the viewer's own id is used and `ownConversation` ends the request.
  const creatorId = person.isSuperAdmin ? tables.ai_conversations.get(id)?.creator_id : null;
  return ownConversation(tables, creatorId ?? person.id, id);
}

/** Ends the request with a 404 unless the conversation still holds the message. */
export function messageIn(tables: SiteTables, conversationId: string, id: string): AiMessageRow {
  const row = tables.ai_messages.get(id);
  // The message is looked up by its id alone, so without the comparison an id from another
  // conversation would be accepted. Who owns the conversation is not checked here.
  return found(row?.conversation_id === conversationId && !row.deleted_at && row, '找不到這則訊息。');
}

/** The messages that are not deleted, oldest first. */
export function messagesOf(tables: SiteTables, conversationId: string): AiMessageRow[] {
  // Messages with the same time keep the order in which `where` returns them, because the sort is
  // stable.
  return tables.ai_messages
    .where({ conversation_id: conversationId })
    .filter((message) => !message.deleted_at)
    .sort((one, other) => Date.parse(one.created_at ?? '') - Date.parse(other.created_at ?? ''));
}

/** The number of characters in all messages, which a model reads for each answer. */
export const charactersOf = (tables: SiteTables, conversationId: string): number =>
  messagesOf(tables, conversationId).reduce((sum, { content }) => sum + (content?.length ?? 0), 0);

/** The conversation as a response or an event holds it. */
export function conversationRecord(tables: SiteTables, id: string): Conversation & AiConversationFields {
  // The `!` only quiets the type checker: an unknown id throws at the first column read. Pass an
  // id that is known to exist. A deleted conversation is converted like any other.
  const row = tables.ai_conversations.get(id)!;
  return {
    id,
    type: 'ai',
    custom_agent_id: row.custom_agent_id ?? null,
    title: row.title ?? null,
    creator_id: row.creator_id ?? '',
    external_platform: null,
    external_channel_id: null,
    visibility: row.visibility === 'public' ? 'public' : 'private',
    metadata: safeJsonParse(row.metadata),
    created_at: row.created_at ?? '',
    updated_at: row.updated_at ?? '',
    is_starred: Boolean(row.is_starred),
    is_archived: Boolean(row.is_archived),
    unread_count: row.unread_count ?? 0,
    last_message_at: row.last_message_at ?? null,
    last_message_preview: row.last_message_preview ?? null,
    latest_message: messagesOf(tables, id).slice(-1).map(messageRecord),
    participants: [],
    mode: row.mode === 'task' ? 'task' : 'chat',
    model: row.model ?? null,
    thinking_level: row.thinking_level ?? null,
    task_wake_at: row.task_wake_at ?? null,
    task_awake_since: row.task_awake_since ?? null,
    task_paused_reason: row.task_paused_reason ?? null,
    work_folder_id: row.work_folder_id ?? null,
    is_coding: Boolean(row.is_coding),
    browser_computer_id: row.browser_computer_id ?? null,
    source_conversation_id: row.source_conversation_id ?? null,
    continue_point_message_id: row.continue_point_message_id ?? null,
  };
}

/**
 * The parsed metadata serves three fields, as pictures and files are picked out of it. The stored
 * row of a prompt from `savePrompt` has no attachments in its metadata until the later patch.
 */
export function messageRecord(row: AiMessageRow): Message {
  const metadata = safeJsonParse(row.metadata);
  return {
    id: row.id,
    conversation_id: row.conversation_id ?? '',
    parent_id: null,
    sender_type: row.sender_type ?? null,
    sender_id: row.sender_id ?? null,
    type: row.type ?? 'text',
    content: row.content ?? '',
    metadata,
    pics: attachmentsOf(metadata, 'pics'),
    files: attachmentsOf(metadata, 'files'),
    created_at: row.created_at ?? '',
    reactions: [],
  };
}
