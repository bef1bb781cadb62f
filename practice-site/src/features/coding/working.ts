import type { SiteTables } from '../../kit/feature';

export const runningSubtasksOf = (tables: SiteTables, conversationId: string) =>
  tables.ai_task_subtasks.where({ conversation_id: conversationId, state: 'running' });

/** All conversations of a Local Environment share its one folder. */
export const isFolderWorking = (tables: SiteTables, environmentId: string) =>
  tables.ai_conversations
    .where({ work_folder_id: environmentId })
    .some(({ id, deleted_at }) => !deleted_at && runningSubtasksOf(tables, id).length > 0);
