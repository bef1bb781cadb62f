/*
 * Defines which AI rows a person receives by sync. One stream gives all of the person's
 * conversations with their messages; the other six each give one table's rows for a single
 * conversation. Both kinds go by the conversation's `creator_id`.
 */
import type { StreamRows, SyncStream, SyncStreams } from '../../kit/sync-stream';

export const aiAgentStreams: SyncStreams = {
  my_ai_conversations: {
    priority: 2,
    rows({ tables }, personId) {
      const conversations = tables.ai_conversations.where({ creator_id: personId });
      // Messages are picked by their conversation, not by a creator of their own. The set saves
      // searching the conversations again for each message.
      const ids = new Set(conversations.map(({ id }) => id));
      return {
        ai_conversations: conversations,
        ai_messages: tables.ai_messages.all().filter((message) => ids.has(message.conversation_id ?? '')),
      };
    },
  },
  ai_conversation_messages: ofOwnConversation('ai_messages'),
  task_panel_goals: ofOwnConversation('ai_task_goals'),
  task_panel_subtasks: ofOwnConversation('ai_task_subtasks'),
  task_panel_outputs: ofOwnConversation('ai_task_outputs'),
  task_panel_context_items: ofOwnConversation('ai_task_context_items'),
  earlier_summary: ofOwnConversation('ai_earlier_summaries'),
};

type ConversationTable =
  | 'ai_messages'
  | 'ai_task_goals'
  | 'ai_task_subtasks'
  | 'ai_task_outputs'
  | 'ai_task_context_items'
  | 'ai_earlier_summaries';

/** The rows of one table that belong to the person's own AI Conversation `conversation_id`. */
function ofOwnConversation<Name extends ConversationTable>(name: Name): SyncStream<Name> {
  return {
    rows({ tables }, personId, parameters) {
      const conversation_id = String(parameters.conversation_id);
      // The id comes from the stream's parameters, so ownership is tested before any rows are
      // read. An unknown conversation gives undefined here, which matches no person's id.
      const isOwn = tables.ai_conversations.get(conversation_id)?.creator_id === personId;
      const table = tables[name as ConversationTable];
      // A conversation that is unknown or someone else's gives an empty list under the table's
      // name, not an error.
      return { [name]: isOwn ? table.where({ conversation_id }) : [] } as StreamRows<Name>;
    },
  };
}
