/*
 * Finds the message's conversation and compares its mode. If either row is absent, the query
 * returns nothing and the answer is false.
 */
import type { WorkspaceDatabase } from '../local-workspace-store/local-workspace-store';

/** Whether the message belongs to a task. */
export async function readIsInTask(
  database: Pick<WorkspaceDatabase, 'getAll'>,
  messageId: string,
): Promise<boolean> {
  const [row] = await database.getAll<{ mode: string | null }>(
    'select mode from ai_conversations where id = (select conversation_id from ai_messages where id = ?)',
    [messageId],
  );
  return row?.mode === 'task';
}
