/*
 * Answers the requests that read or change a single AI conversation. Each handler first looks the
 * conversation up for the person who asks: reading the record and the point usage goes through
 * `viewableConversation`, and the rest through `ownConversation`. Only then does it touch other
 * rows or write a patch.
 */
import { aiConversationEndpoints as endpoints } from '@velmora/core/ai-agent/requests/ai-conversation-endpoints';
import { found, invalid } from '../../../kit/refusal';
import { serve } from '../../../kit/serve';
import { THINKING_LEVELS } from '../agent-directory/models';
import { continueConversation } from './continue-conversation';
import { pointUsageOf } from './point-usage';
import { conversationRecord, messageIn, ownConversation, viewableConversation } from './records';
import { agentOfConversation, requireOwnPlaces } from './save-conversation';

export const conversationRoutes = [
  serve(endpoints.read, ({ person, params }, { tables }) => {
    const { id } = viewableConversation(tables, person, params.conversationId);
    return { data: conversationRecord(tables, id) };
  }),

  serve(endpoints.update, ({ person, params, body }, site) => {
    const row = ownConversation(site.tables, person.id, params.conversationId);
    // The choice of models depends on the conversation's Agent. If that Agent can't be found, the
    // list is empty and any model is refused, while a body without `model` still passes.
    const models = agentOfConversation(site, row)?.supportedModels ?? [];
    if (body.model !== undefined && !models.some(({ value }) => value === body.model))
      return invalid({ model: ['這個 Agent 不能使用這個模型。'] });
    if (
      body.thinking_level !== undefined &&
      !THINKING_LEVELS.some(({ value }) => value === body.thinking_level)
    )
      return invalid({ thinking_level: ['沒有這個思考程度。'] });
    // The checks all come before the patch, so a refused update changes nothing.
    requireOwnPlaces(site, person.id, body);
    site.tables.ai_conversations.patch(row.id, { ...body, updated_at: site.time() });
    // The record is built after the patch, so that the answer contains the new values.
    return { data: conversationRecord(site.tables, row.id) };
  }),

  serve(endpoints.saveVisibility, ({ person, params, body }, { tables }) => {
    tables.ai_conversations.patch(ownConversation(tables, person.id, params.conversationId).id, body);
    return { data: body };
  }),

  serve(endpoints.markRead, ({ person, params }, { tables, time }) => {
    const { id } = ownConversation(tables, person.id, params.conversationId);
    tables.ai_conversations.patch(id, { unread_count: 0, last_read_at: time() });
  }),

  serve(endpoints.toggleStar, ({ person, params }, { tables }) => {
    // The table stores 0 or 1 but the answer is a boolean. `was` holds the value before the patch:
    // from 0, the row becomes 1 and the answer is true.
    const { id, is_starred: was } = ownConversation(tables, person.id, params.conversationId);
    tables.ai_conversations.patch(id, { is_starred: was ? 0 : 1 });
    return { is_starred: !was };
  }),

  serve(endpoints.toggleArchive, ({ person, params }, { tables }) => {
    const { id, is_archived: was } = ownConversation(tables, person.id, params.conversationId);
    tables.ai_conversations.patch(id, { is_archived: was ? 0 : 1 });
    return { is_archived: !was };
  }),

  serve(endpoints.continueFrom, ({ person, params }, site) => {
    const source = ownConversation(site.tables, person.id, params.conversationId);
    // The reply is looked up within the source conversation, so the copy is made from a message
    // that belongs to it.
    const reply = messageIn(site.tables, source.id, params.messageId);
    return { conversation: conversationRecord(site.tables, continueConversation(site, source, reply)) };
  }),

  serve(endpoints.pointUsage, ({ person, params }, { tables }) => ({
    data: pointUsageOf(tables, viewableConversation(tables, person, params.conversationId).id),
  })),

  serve(endpoints.toolCallDetail, ({ person, params }, { tables }) => {
    const { id } = ownConversation(tables, person.id, params.conversationId);
    const messageId = messageIn(tables, id, params.messageId).id;
    // The position arrives as text but is stored as a number, so '2' has to become 2 before it can
    // match.
    return { data: found(tables.aiToolCalls.find({ messageId, position: Number(params.position) })) };
  }),
];
