/*
 * Declares which rows of the site's tables a person is sent, as named streams. `rows` works out
 * the full current set from the tables, the person and the request's parameters, and keeps no
 * state; `reads` names the tables whose writes call for working it out again. Where a stream takes
 * an id from the request, `rows` first checks that the person may see that conversation or page,
 * and otherwise returns an empty list, not an error. The helpers at the top hold the ownership and
 * membership rules that several streams share.
 */
import type { SyncedRow, SyncedTableName } from '../synced-tables';
import type { SiteTables } from '../tables';
import { pagesOf } from './page-reach-of';

export type StreamParameters = Record<string, unknown>;
export type StreamRows = { [Name in SyncedTableName]?: SyncedRow<Name>[] };

export interface SyncStream {
  /** Sent with every connection; the clients never subscribe it by name. */
  isDefault?: boolean;
  /** The tables whose changes may change what it sends. */
  reads: (keyof SiteTables)[];
  /**
   * Returns everything that the person should hold now, not what changed. The bucket compares it
   * with the rows sent before, so a row that is missing here is deleted on the client.
   */
  rows(tables: SiteTables, personId: string, parameters: StreamParameters): StreamRows;
}

/**
 * A participant is named by type and id together; the id alone could also match a participant of
 * another type.
 */
const PERSON = 'App\\User\\User';

const conversationIdsOf = (tables: SiteTables, personId: string) =>
  new Set(
    tables.chat_conversation_participants
      .where({ participant_type: PERSON, participant_id: personId })
      .map((participant) => participant.conversation_id),
  );

const ownAiConversationIds = (tables: SiteTables, personId: string) =>
  new Set(tables.ai_conversations.where({ creator_id: personId }).map(({ id }) => id));

/** The rows of one table that belong to the person. */
function ownRows<Name extends SyncedTableName>(
  name: Name,
  owner: keyof SyncedRow<Name> & string,
): SyncStream {
  return {
    isDefault: true,
    reads: [name],
    // Compares the given owner column only: with `person_blocks` and `blocker_id`, a person gets
    // the rows that have their id as `blocker_id`, and none for being named in another column.
    rows: (tables, personId) => {
      const rows = tables[name].all() as SyncedRow<Name>[];
      return { [name]: rows.filter((row) => row[owner] === personId) };
    },
  };
}

/** The rows of one table that belong to the person's own AI Conversation `conversation_id`. */
function ofAiConversation(
  name:
    | 'ai_messages'
    | 'ai_task_goals'
    | 'ai_task_subtasks'
    | 'ai_task_outputs'
    | 'ai_task_context_items'
    | 'ai_earlier_summaries',
): SyncStream {
  // `ai_conversations` is read for the owner, so a change there can open or empty the stream
  // without a write to the table itself.
  return {
    reads: [name, 'ai_conversations'],
    rows(tables, personId, { conversation_id }) {
      const rows = tables[name].all() as { id: string; conversation_id?: string | null }[];
      // An id that is missing or unknown finds no conversation, and the resulting undefined equals
      // no person's id, so the list is empty.
      const isOwn = tables.ai_conversations.get(String(conversation_id))?.creator_id === personId;
      return { [name]: isOwn ? rows.filter((row) => row.conversation_id === conversation_id) : [] };
    },
  };
}

/** Who gets which rows. A conversation's or a page's id is all that a stream is ever asked with. */
export const SYNC_STREAMS: Record<string, SyncStream> = {
  my_chat_conversations: {
    isDefault: true,
    reads: ['chat_conversations', 'chat_conversation_participants'],
    // Sends all participants of the person's conversations, not just the person's own row. Once
    // the person is no longer a participant, the id drops out of `ids`, and the conversation and
    // its participants go from the client together.
    rows(tables, personId) {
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
    reads: ['chat_messages', 'chat_conversation_participants'],
    // Joining or leaving a conversation changes the result although no message was written, which
    // is why the participants are among the `reads`.
    rows(tables, personId) {
      const ids = conversationIdsOf(tables, personId);
      return {
        chat_messages: tables.chat_messages.all().filter((message) => ids.has(message.conversation_id)),
      };
    },
  },
  my_work_folders: ownRows('work_folders', 'user_id'),
  my_computers: ownRows('computers', 'user_id'),
  my_person_blocks: ownRows('person_blocks', 'blocker_id'),
  my_scheduled_messages: ownRows('chat_scheduled_messages', 'writer_id'),
  table_change_marks: {
    isDefault: true,
    reads: ['custom_table_change_marks'],
    // The same rows for everybody; neither the person nor a parameter narrows them.
    rows: (tables) => ({ custom_table_change_marks: tables.custom_table_change_marks.all() }),
  },

  my_ai_conversations: {
    reads: ['ai_conversations', 'ai_messages'],
    // A message without a conversation is looked up as an empty id, so that it is left out unless
    // a conversation had that id.
    rows(tables, personId) {
      const ids = ownAiConversationIds(tables, personId);
      return {
        ai_conversations: tables.ai_conversations.all().filter(({ id }) => ids.has(id)),
        ai_messages: tables.ai_messages.all().filter((message) => ids.has(message.conversation_id ?? '')),
      };
    },
  },
  page_tree_owned: {
    reads: ['document_pages'],
    rows: (tables, personId) => ({ document_pages: tables.document_pages.where({ owner_id: personId }) }),
  },
  page_tree_shared: {
    reads: ['document_pages', 'projectMembers'],
    // Leaves out the person's own pages, which `page_tree_owned` sends, so that no page comes
    // through both streams.
    rows: (tables, personId) => ({
      document_pages: pagesOf(tables, personId).filter((page) => page.owner_id !== personId),
    }),
  },
  page_favorites: { ...ownRows('document_page_favorites', 'user_id'), isDefault: false },

  conversation_messages: {
    reads: ['chat_messages', 'chat_conversation_participants'],
    rows: (tables, personId, { conversation_id }) => ({
      chat_messages: conversationIdsOf(tables, personId).has(String(conversation_id))
        ? tables.chat_messages.where({ conversation_id: String(conversation_id) })
        : [],
    }),
  },
  message_reactions: {
    reads: ['chat_message_reactions', 'chat_messages', 'chat_conversation_participants'],
    // A reaction knows only its message, so its conversation is looked up through `chat_messages`.
    // A reaction whose message is not found is left out. Membership is worked out once, before the
    // filter runs over all reactions.
    rows(tables, personId, { conversation_id }) {
      const isIn = conversationIdsOf(tables, personId).has(String(conversation_id));
      return {
        chat_message_reactions: tables.chat_message_reactions
          .all()
          .filter(
            ({ message_id }) =>
              isIn && tables.chat_messages.get(message_id ?? '')?.conversation_id === conversation_id,
          ),
      };
    },
  },
  ai_conversation_messages: ofAiConversation('ai_messages'),
  task_panel_goals: ofAiConversation('ai_task_goals'),
  task_panel_subtasks: ofAiConversation('ai_task_subtasks'),
  task_panel_outputs: ofAiConversation('ai_task_outputs'),
  task_panel_context_items: ofAiConversation('ai_task_context_items'),
  earlier_summary: ofAiConversation('ai_earlier_summaries'),

  page_body_updates: {
    reads: ['shareable_updates', 'document_pages', 'projectMembers'],
    // `pagesOf` decides who reaches the page, for owned and shared pages alike. Losing that reach
    // empties the list, and the client then deletes the updates it holds.
    rows: (tables, personId, { page_id }) => ({
      shareable_updates: pagesOf(tables, personId).some(({ id }) => id === page_id)
        ? tables.shareable_updates.where({ shareable_id: String(page_id) })
        : [],
    }),
  },
  page_body_copy: {
    reads: ['page_cached_copies', 'document_pages', 'projectMembers'],
    // The same check as for the updates, but a copy is found by its own `id`, which is the page's,
    // and not by `shareable_id`.
    rows: (tables, personId, { page_id }) => ({
      page_cached_copies: pagesOf(tables, personId).some(({ id }) => id === page_id)
        ? tables.page_cached_copies.where({ id: String(page_id) })
        : [],
    }),
  },
};
