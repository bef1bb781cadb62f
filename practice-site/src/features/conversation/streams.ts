/*
 * Decides which conversation rows reach a person's device. The default streams cover all the
 * person's conversations, the others a single one named by the request. `conversationIdsOf`
 * settles which conversations count, and a new stream of messages or reactions should go through
 * it too.
 */
import type { SiteTables } from '../../kit/feature';
import { ownRows, type SyncStreams } from '../../kit/sync-stream';
import { isProjectDeleted } from '../../shared/projects';
import { PERSON_TYPE } from '../../shared/people';

export const conversationStreams: SyncStreams = {
  my_chat_conversations: {
    isDefault: true,
    priority: 1,
    // Sends every participant of these conversations, not just the person's own row.
    rows({ tables }, personId) {
      const ids = conversationIdsOf(tables, personId);
      return {
        chat_conversations: tables.chat_conversations.all().filter(({ id }) => ids.has(id)),
        chat_conversation_participants: tables.chat_conversation_participants
          .all()
          .filter((participant) => ids.has(participant.conversation_id)),
      };
    },
  },
  /** Unread counts and alerts are worked out on the device, also for conversations that are not open. */
  my_chat_messages: {
    isDefault: true,
    rows({ tables }, personId) {
      const ids = conversationIdsOf(tables, personId);
      return {
        chat_messages: tables.chat_messages.all().filter((message) => ids.has(message.conversation_id)),
      };
    },
  },
  my_person_blocks: { isDefault: true, rows: ownRows('person_blocks', 'blocker_id') },
  my_scheduled_messages: { isDefault: true, rows: ownRows('chat_scheduled_messages', 'writer_id') },

  conversation_messages: {
    rows: ({ tables }, personId, { conversation_id }) => ({
      chat_messages: messagesOf(tables, personId, String(conversation_id)),
    }),
  },
  message_reactions: {
    rows({ tables }, personId, { conversation_id }) {
      // Reactions are matched by message id, so the messages the person may see are gathered
      // first.
      const ids = new Set(messagesOf(tables, personId, String(conversation_id)).map(({ id }) => id));
      return {
        chat_message_reactions: tables.chat_message_reactions
          .all()
          .filter(({ message_id }) => ids.has(message_id ?? '')),
      };
    },
  },
};

/**
 * Requires a participant row of the person type, so a workflow with the same id does not match.
 * Conversations of a deleted project drop out, and their messages and reactions with them.
 */
export const conversationIdsOf = (tables: SiteTables, personId: string) =>
  new Set(
    tables.chat_conversation_participants
      .where({ participant_type: PERSON_TYPE, participant_id: personId })
      .map((participant) => participant.conversation_id)
      .filter((id) => !isProjectDeleted(tables, tables.chat_conversations.get(id ?? '')?.project_id)),
  );

/**
 * The conversation id comes from the request, so membership is checked first. Someone outside gets
 * an empty list, not an error.
 */
const messagesOf = (tables: SiteTables, personId: string, conversation_id: string) =>
  conversationIdsOf(tables, personId).has(conversation_id)
    ? tables.chat_messages.where({ conversation_id })
    : [];
