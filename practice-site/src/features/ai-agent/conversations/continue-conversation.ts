/*
 * Copies the start of an AI conversation, up to and including one reply, into a new conversation
 * for the same creator. It refuses unsuitable sources before it writes anything, then saves the
 * messages in order, each with its attachments and tool calls, and sets the unread count and times
 * last.
 */
import { storedToolApproval } from '@velmora/core/ai-agent/approval/tool-approval';
import { isFromAI } from '@velmora/core/conversation/sender-types';
import { refusal } from '../../../kit/refusal';
import type { Site } from '../../../kit/site';
import type { AiConversationRow, AiMessageRow } from '../rows';
import { messageRecord, messagesOf } from './records';
import { createConversation } from './save-conversation';
import { ASSET_PLACE_KIND, saveMessage } from './save-message';

/** Makes a new conversation out of copies of the messages up to `reply`. The source stays as it is. */
export function continueConversation(site: Site, source: AiConversationRow, reply: AiMessageRow): string {
  const { tables, services } = site;
  if (source.mode === 'task') throw refusal(422, '任務模式的對話不能接續。');
  if (!isFromAI(reply) || storedToolApproval(messageRecord(reply)))
    throw refusal(422, '只能從 AI 完整的回覆接續。');

  const personId = source.creator_id!;
  const { id: conversationId } = createConversation(site, personId, {
    title: source.title,
    custom_agent_id: source.custom_agent_id,
    source_conversation_id: source.id,
    continue_point_message_id: reply.id,
  });

  const messages = messagesOf(tables, source.id).map(messageRecord);
  // Adding 1 includes the reply itself: if it is at index 1, `slice(0, 2)` copies the prompt and
  // the reply.
  for (const message of messages.slice(0, messages.findIndex(({ id }) => id === reply.id) + 1)) {
    const { id } = saveMessage(site, {
      conversationId,
      personId: message.sender_id ?? undefined,
      content: message.content,
      metadata: message.metadata ?? {},
      createdAt: message.created_at,
    });
    // The copy has a new id, so its attachments are linked again. Entries without an `asset_id`
    // and assets that the creator may not read are left out.
    const assetIds = [...message.pics, ...message.files].flatMap(({ asset_id }) => asset_id ?? []);
    const usable = assetIds.filter((assetId) => services.assets.mayRead(personId, assetId));
    services.assets.attach(personId, usable, { kind: ASSET_PLACE_KIND, id });
    // Tool calls are found by message id, so the copy needs its own rows for its details to open.
    for (const call of tables.aiToolCalls.where({ messageId: message.id }))
      tables.aiToolCalls.add({ ...call, messageId: id });
  }

  const time = site.time();
  tables.ai_conversations.patch(conversationId, { unread_count: 0, updated_at: time, last_message_at: time });
  return conversationId;
}
