import type { WorkspaceRows } from '@velmora/sync/local-workspace-store/workspace-schema';
import { createTable, type Table } from './table';

/**
 * The tables whose rows reach the clients' own databases, under the names and columns that they have there.
 * A column that a row leaves out is empty. Every time is written in one form, as `toISOString` gives it:
 * the clients compare times as texts.
 */
const SYNCED_TABLES = [
  'chat_conversations',
  'chat_messages',
  'chat_conversation_participants',
  'chat_message_reactions',
  'ai_conversations',
  'ai_messages',
  'ai_task_goals',
  'ai_task_subtasks',
  'ai_task_outputs',
  'ai_task_context_items',
  'ai_earlier_summaries',
  'chat_scheduled_messages',
  'computers',
  'work_folders',
  'person_blocks',
  'document_pages',
  'document_page_favorites',
  'shareable_updates',
  'page_cached_copies',
  'custom_table_change_marks',
] as const satisfies (keyof WorkspaceRows)[];

export type SyncedTableName = (typeof SYNCED_TABLES)[number];

export type SyncedRow<Name extends SyncedTableName> = Partial<Omit<WorkspaceRows[Name], 'id'>> & {
  id: string;
};
export type SyncedRows = { [Name in SyncedTableName]: SyncedRow<Name> };
export type SyncedTables = { [Name in SyncedTableName]: Table<SyncedRow<Name>> };

export function createSyncedTables(data: {
  [Name in SyncedTableName]?: SyncedRow<Name>[];
}): SyncedTables {
  const tables = SYNCED_TABLES.map((name) => [name, createTable<{ id: string }>(data[name])]);
  return Object.fromEntries(tables) as SyncedTables;
}
