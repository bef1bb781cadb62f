import type { WorkspaceRows } from '../local-workspace-store/workspace-schema';

type CamelCase<Name extends string> = Name extends `${infer Head}_${infer Tail}`
  ? `${Head}${Capitalize<CamelCase<Tail>>}`
  : Name;

type CamelCaseKeys<Row> = { [Key in keyof Row as CamelCase<Key & string>]: Row[Key] };

type ChatTableName =
  | 'chat_conversations'
  | 'chat_messages'
  | 'chat_conversation_participants'
  | 'chat_message_reactions'
  | 'ai_conversations'
  | 'ai_messages'
  | 'ai_earlier_summaries'
  | 'ai_task_goals'
  | 'ai_task_subtasks'
  | 'ai_task_outputs'
  | 'ai_task_context_items'
  | 'chat_scheduled_messages'
  | 'computers'
  | 'work_folders'
  | 'person_blocks';

/** The chat's tables with the names that queries use: `chatMessages.createdAt` for `chat_messages.created_at`. */
export type ChatTables = {
  [Name in ChatTableName as CamelCase<Name>]: CamelCaseKeys<WorkspaceRows[Name]>;
};

/** The tables from which the lists of conversations are read. */
export const CONVERSATION_LIST_TABLES = [
  'chat_conversations',
  'chat_conversation_participants',
  'chat_messages',
];

/**
 * Includes the messages, because a new one changes a conversation's latest message even if the conversation's own row
 * does not change.
 */
export const AI_CONVERSATION_LIST_TABLES = ['ai_conversations', 'ai_messages'];

export const CONVERSATION_MESSAGE_TABLES = ['chat_messages', 'chat_message_reactions'];
export const AI_MESSAGE_TABLES = ['ai_messages'];
export const EARLIER_SUMMARY_TABLES = ['ai_earlier_summaries'];
export const SCHEDULED_MESSAGE_TABLES = ['chat_scheduled_messages'];
export const PERSON_BLOCK_TABLES = ['person_blocks'];
export const ENVIRONMENT_TABLES = ['work_folders', 'computers'];

export const TASK_PANEL_TABLES = [
  'ai_task_goals',
  'ai_task_subtasks',
  'ai_task_outputs',
  'ai_task_context_items',
  'ai_conversations',
  'work_folders',
];
