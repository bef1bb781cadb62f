import type { WorkspaceRows } from './workspace-schema';

interface SyncStream {
  /** The parameter with the id of a conversation or a page. */
  by?: string;
  fills: readonly (keyof WorkspaceRows)[];
}

/**
 * The streams of the site that the program subscribes by name. The rows of all other synced tables must come with every
 * connection. Only `docs/site.md` is made from the values, so import the type alone.
 */
export const SYNC_STREAMS = {
  /** Also brings the messages of chats that are not open, from which the alerts and the agent's questions are read. */
  my_ai_conversations: { fills: ['ai_conversations', 'ai_messages'] },
  page_tree_owned: { fills: ['document_pages'] },
  page_tree_shared: { fills: ['document_pages'] },
  page_favorites: { fills: ['document_page_favorites'] },
  conversation_messages: { by: 'conversation_id', fills: ['chat_messages'] },
  message_reactions: { by: 'conversation_id', fills: ['chat_message_reactions'] },
  ai_conversation_messages: { by: 'conversation_id', fills: ['ai_messages'] },
  earlier_summary: { by: 'conversation_id', fills: ['ai_earlier_summaries'] },
  task_panel_goals: { by: 'conversation_id', fills: ['ai_task_goals'] },
  task_panel_subtasks: { by: 'conversation_id', fills: ['ai_task_subtasks'] },
  task_panel_outputs: { by: 'conversation_id', fills: ['ai_task_outputs'] },
  task_panel_context_items: { by: 'conversation_id', fills: ['ai_task_context_items'] },
  page_body_updates: { by: 'page_id', fills: ['shareable_updates'] },
  page_body_copy: { by: 'page_id', fills: ['page_cached_copies'] },
} as const satisfies Record<string, SyncStream>;

export type SyncStreamName = keyof typeof SYNC_STREAMS;
